import { inject, Service } from '@angular/core';
import { LocalService } from '../../core/storage/local.service';

/** What the page needs that asks for a code. */
interface CodeRequests {
  SignupPage: {
    name: string;
    email: string;
    phone: string;
    password: string;
    country: string;
    timezone: string;
    request_id: string;
  };
  ForgotPasswordPage: { email: string };
}
type CodePage = keyof CodeRequests;

/** Codes are of no use after this time. */
const maxAgeMs = 15 * 60_000;

/**
 * The sign-up or password reset that waits for its code. Kept over a restart: phones may close the application
 * while the user reads the code.
 */
@Service()
export class CodeStep {
  private readonly local = inject(LocalService);

  start<Page extends CodePage>(page: Page, request: CodeRequests[Page]) {
    this.local.setTemp(JSON.stringify({ ...request, page, startedMs: Date.now() }));
  }

  /** Call when the code was sent again: the new one is valid for as long. */
  renew(page: CodePage) {
    const request = this.find(page);
    if (request) this.start(page, request);
  }

  find<Page extends CodePage>(page: Page): CodeRequests[Page] | undefined {
    const stored = this.read();
    return stored.page === page ? (stored as unknown as CodeRequests[Page]) : undefined;
  }

  /** Call when the page closes. The form of a sign-up stays, without the password. */
  end(page: CodePage) {
    if (!this.find(page)) return;
    const { name, email, phone } = this.readForm();
    this.local.setTemp(page === 'SignupPage' ? JSON.stringify({ name, email, phone }) : '');
  }

  /** The fields of the last sign-up that was not completed. */
  readForm = (): Partial<CodeRequests['SignupPage']> => this.read();

  /** The page to open at a start. */
  findPageAtStart(): CodePage | undefined {
    const { page, startedMs = 0 } = this.read();
    if (page && Date.now() - startedMs < maxAgeMs) return page;
    if (page) this.local.setTemp('');
    return undefined;
  }

  private read(): Partial<CodeRequests['SignupPage']> & { page?: CodePage; startedMs?: number } {
    try {
      return Object(JSON.parse(this.local.getTemp() ?? '')) as object;
    } catch {
      return {};
    }
  }
}
