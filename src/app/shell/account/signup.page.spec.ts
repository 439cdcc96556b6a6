import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { ENVIRONMENT, Environment } from '../../core/brand/environment';
import { NavService } from '../../core/pages/nav.service';
import { LocalService } from '../../core/storage/local.service';
import { SignupPage } from './signup.page';

describe('SignupPage', () => {
  const timezone = expect.any(String) as string;
  const cases: [brand: string, country: string, phoneAsked: boolean, more: object][] = [
    ['Debrom', 'India', true, { phone: '9876543210' }],
    ['Halvane', 'India', true, { phone: '9876543210', country: 'India', timezone }],
    ['Halvane', 'RWANDA', false, { country: 'RWANDA', timezone }],
  ];

  afterEach(() => vi.unstubAllGlobals());

  it.each(cases)(
    'of %s asks users in %s for the required fields',
    async (name, country, asked, more) => {
      const sent: Record<string, unknown>[] = [];
      vi.stubGlobal('fetch', async (_: string, { body }: RequestInit) => {
        sent.push(JSON.parse(body as string) as Record<string, unknown>);
        const answer = { request_id: 'R', token: 'T', user: { _id: 'U' } };
        return new Response(JSON.stringify(answer), { status: 200 });
      });
      const brand = { name, partner_id: name, app_name: name, full_name: name, location: '' };
      const environment = { ...TestBed.inject(ENVIRONMENT), partner_meta: brand } as Environment;
      TestBed.resetTestingModule().configureTestingModule({
        providers: [provideRouter([]), { provide: ENVIRONMENT, useValue: environment }],
      });
      vi.spyOn(TestBed.inject(NavService), 'isAt').mockReturnValue(true);
      const root = vi.spyOn(TestBed.inject(NavService), 'navigateRoot').mockResolvedValue(true);
      const page = TestBed.createComponent(SignupPage);
      const host = page.nativeElement as HTMLElement;
      await page.whenStable();
      const control = (label: string) =>
        [...host.querySelectorAll<HTMLIonInputElement>('ion-input, ion-select')].find(
          (element) => element.label === `SignupPage.${label}`,
        );
      const change = async (label: string, event: string, value: string) => {
        control(label)!.dispatchEvent(new CustomEvent(event, { detail: { value } }));
        await page.whenStable();
      };
      const submit = async () => {
        host.querySelector('form')!.dispatchEvent(new Event('submit', { cancelable: true }));
        await page.whenStable();
      };

      for (const [label, text] of Object.entries({
        name: 'Zoë',
        email: 'zoe',
        password: 'garden',
        repeatPassword: 'garden',
        mobileNumber: '9876543210',
      }))
        await change(label, 'ionInput', text);
      if (country !== 'India') await change('country', 'ionChange', country);
      expect(!!control('mobileNumber')).toBe(asked);
      await submit();
      await vi.waitFor(() => expect(control('otp')).toBeDefined());
      await change('otp', 'ionInput', '123456');
      await submit();
      await vi.waitFor(() => expect(root).toHaveBeenCalledWith('SetupPage'));

      const account = { name: 'Zoë', email: 'zoe', password: 'garden', partner: name };
      expect(sent).toEqual([
        { ...account, phone: asked ? '9876543210' : '', country, timezone },
        { ...account, otp: '123456', notification_id: null, ...more },
      ]);
    },
  );

  it('stores nothing of a sign-up that the user has gone back from', async () => {
    localStorage.clear();
    const { promise: answered, resolve: answer } = Promise.withResolvers<Response>();
    const send = vi.fn(() => answered);
    vi.stubGlobal('fetch', send);
    TestBed.configureTestingModule({ providers: [provideRouter([])] });
    const isAt = vi.spyOn(TestBed.inject(NavService), 'isAt').mockReturnValue(true);
    const page = TestBed.createComponent(SignupPage);
    const host = page.nativeElement as HTMLElement;
    await page.whenStable();
    const entered = { name: 'Zoë', email: 'zoe@gmial.com', mobileNumber: '9876543210' };
    for (const [label, value] of Object.entries({
      ...entered,
      password: 'garden',
      repeatPassword: 'garden',
    }))
      [...host.querySelectorAll('ion-input')]
        .find((element) => element.label === `SignupPage.${label}`)!
        .dispatchEvent(new CustomEvent('ionInput', { detail: { value } }));
    await page.whenStable();
    host.querySelector('form')!.dispatchEvent(new Event('submit', { cancelable: true }));
    await vi.waitFor(() => expect(send).toHaveBeenCalled());
    isAt.mockReturnValue(false);
    page.destroy();
    answer(Response.json({ request_id: 'R' }));
    await new Promise((done) => setTimeout(done, 50));
    expect(TestBed.inject(LocalService).getTemp() ?? '').not.toContain('garden');
  });
});
