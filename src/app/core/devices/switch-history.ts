/*
 * Keeps commands in a buffer and uploads them to the cloud's history. Each command is appended
 * before an upload starts, and failed uploads are repeated with a growing count of failures.
 * Failures are only logged, so switching itself does not depend on this.
 */
import { inject, Service } from '@angular/core';
import { SwitchCommand } from '../model/command';
import { HttpErrorObject } from '../model/http-error';
import { backoffMs, isRetryable } from '../rest/backoff';
import { DataService } from '../rest/data.service';
import { LocalService } from '../storage/local.service';
import { OfflineBuffer } from '../transport/offline-buffer.service';

/** The cloud's history also lists what was switched without it. */
@Service()
export class SwitchHistory {
  private readonly buffer = inject(OfflineBuffer);
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private retryTimer?: ReturnType<typeof setTimeout>;

  /** Stored first, so that it survives a restart. */
  async add(command: SwitchCommand) {
    try {
      await this.buffer.append(command);
      // While offline the command just stays in the buffer for a later upload.
      if (this.isOnline()) this.upload();
    } catch (failure) {
      console.info('A command could not be stored for the cloud’s history', failure);
    }
  }

  /** Retries until the cloud has accepted everything. */
  upload(failures = 0) {
    // A direct call replaces a planned retry, so at most one timer is pending.
    clearTimeout(this.retryTimer);
    if (!this.local.getToken()) return;
    this.buffer
      .upload((body, ok, err) => this.ds.postOfflineSync(body, ok, err))
      .catch((failure: HttpErrorObject) => {
        console.info('Commands are not in the cloud’s history yet', failure);
        // Ends the retries; the next call of `upload` starts again with a count of zero.
        if (!this.isOnline() || !isRetryable(failure)) return;
        this.retryTimer = setTimeout(() => this.upload(failures + 1), backoffMs(failures));
      });
  }

  private isOnline = () => this.local.getInternetStatus() === 'online';
}
