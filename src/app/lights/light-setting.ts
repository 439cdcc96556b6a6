import { signal } from '@angular/core';
import { Err, hasResponse, Ok } from '../core/model/http-error';

/**
 * A property of a light. Choices are shown at once and sent after a debounce; refused ones are
 * reverted. Reports apply only while no choice is pending.
 */
export class LightSetting<Value> {
  private readonly shown;
  readonly value;
  private confirmed: Value;
  /** `sentCount` at the time when `confirmed` was set. */
  private confirmedNumber = 0;
  private debounceTimer?: ReturnType<typeof setTimeout>;
  /** Whether a choice still waits for the debounce. */
  private isUnsent = false;
  /** Number of choices sent so far. */
  private sentCount = 0;
  private awaitsAnswer = false;

  constructor(
    first: Value,
    private readonly send: (value: Value, ok: Ok<unknown>, err: Err) => void,
    private readonly debounceMs = 0,
  ) {
    this.confirmed = first;
    this.shown = signal(first);
    this.value = this.shown.asReadonly();
  }

  choose(value: Value, debounceMs = this.debounceMs) {
    this.shown.set(value);
    clearTimeout(this.debounceTimer);
    this.isUnsent = true;
    if (debounceMs) this.debounceTimer = setTimeout(() => this.flush(), debounceMs);
    else this.flush();
  }

  /** Applies a value that the light reported or that was stored. */
  applyReport(value: Value) {
    this.setConfirmed(value, this.sentCount);
    this.showConfirmed();
  }

  /** Sends a debounced choice immediately. */
  flush() {
    if (!this.isUnsent) return;
    clearTimeout(this.debounceTimer);
    this.isUnsent = false;
    const value = this.shown();
    const number = ++this.sentCount;
    this.awaitsAnswer = true;
    const onEnd = (isCertain: boolean) => {
      if (number !== this.sentCount) return;
      this.awaitsAnswer = false;
      if (isCertain || this.confirmedNumber === number) this.showConfirmed();
    };
    this.send(
      value,
      () => {
        if (number > this.confirmedNumber) this.setConfirmed(value, number);
        onEnd(true);
      },
      (failure) => onEnd(hasResponse(failure)),
    );
  }

  /** Discards a debounced choice. */
  cancel() {
    clearTimeout(this.debounceTimer);
    this.isUnsent = false;
    this.showConfirmed();
  }

  private setConfirmed(value: Value, number: number) {
    this.confirmed = value;
    this.confirmedNumber = number;
  }

  private showConfirmed() {
    if (!this.isUnsent && !this.awaitsAnswer) this.shown.set(this.confirmed);
  }
}
