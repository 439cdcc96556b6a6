import { signal } from '@angular/core';
import { Err, hasResponse, Ok } from '../core/model/http-error';

/** After that long without an answer, what the light reports counts again. */
const answerTimeoutMs = 5000;

/**
 * Something that a light can be set to. It shows the user's choice at once and tells the light the
 * last one as soon as he rests, whatever became of those before. What the light reports is shown
 * without being sent back, but not while a choice is on its way. After a refusal what was true is
 * shown again; without an answer the choice stays until the light tells.
 */
export class LightSetting<Value> {
  private readonly shown;
  readonly value;
  private confirmed: Value;
  /** The number of the last choice that had left when it became known. */
  private confirmedNumber = 0;
  private debounceTimer?: ReturnType<typeof setTimeout>;
  /** A choice has not left yet. */
  private isUnsent = false;
  /** How many choices have left. */
  private sentCount = 0;
  private awaitsAnswer = false;

  constructor(
    first: Value,
    private readonly send: (value: Value, ok: Ok<unknown>, err: Err) => void,
    /** How long the user must rest before his choice is sent. */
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

  /** The light, or what is remembered of it, says so. */
  applyReport(value: Value) {
    this.setConfirmed(value, this.sentCount);
    this.showConfirmed();
  }

  /** Sends what waits for the user to rest. */
  flush() {
    if (!this.isUnsent) return;
    clearTimeout(this.debounceTimer);
    this.isUnsent = false;
    const [value, number] = [this.shown(), ++this.sentCount];
    this.awaitsAnswer = true;
    const ended = (isCertain: boolean) => {
      clearTimeout(limit);
      if (number !== this.sentCount) return;
      this.awaitsAnswer = false;
      if (isCertain || this.confirmedNumber === number) this.showConfirmed();
    };
    const limit = setTimeout(() => ended(false), answerTimeoutMs);
    this.send(
      value,
      () => {
        if (number > this.confirmedNumber) this.setConfirmed(value, number);
        ended(true);
      },
      (failure) => ended(hasResponse(failure)),
    );
  }

  /** Something else was chosen instead. */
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
