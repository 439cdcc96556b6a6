import { signal } from '@angular/core';
import { Err, hasResponse, Ok } from '../core/model/http-error';

/** After that long without an answer, what the light reports counts again. */
const timeoutMs = 5000;

/**
 * Something that a light can be set to. It shows the user's choice at once and tells the light the
 * last one as soon as he rests, whatever became of those before. What the light reports is shown
 * without being sent back, but not while a choice is on its way. After a refusal what was true is
 * shown again; without an answer the choice stays until the light tells.
 */
export class LightSetting<Value> {
  private readonly shown;
  readonly value;
  private known: Value;
  /** The number of the last choice that had left when it became known. */
  private knownSince = 0;
  private rest?: ReturnType<typeof setTimeout>;
  /** A choice has not left yet. */
  private isResting = false;
  /** How many choices have left. */
  private sent = 0;
  private isAwaited = false;

  constructor(
    first: Value,
    private readonly send: (value: Value, ok: Ok<unknown>, err: Err) => void,
    /** How long the user must rest before his choice is sent. */
    private readonly restMs = 0,
  ) {
    this.known = first;
    this.shown = signal(first);
    this.value = this.shown.asReadonly();
  }

  choose(value: Value, restMs = this.restMs) {
    this.shown.set(value);
    clearTimeout(this.rest);
    this.isResting = true;
    if (restMs) this.rest = setTimeout(() => this.flush(), restMs);
    else this.flush();
  }

  /** The light, or what is remembered of it, says so. */
  told(value: Value) {
    this.know(value, this.sent);
    this.settle();
  }

  /** Sends what waits for the user to rest. */
  flush() {
    if (!this.isResting) return;
    clearTimeout(this.rest);
    this.isResting = false;
    const [value, number] = [this.shown(), ++this.sent];
    this.isAwaited = true;
    const ended = (isCertain: boolean) => {
      clearTimeout(limit);
      if (number !== this.sent) return;
      this.isAwaited = false;
      if (isCertain || this.knownSince === number) this.settle();
    };
    const limit = setTimeout(() => ended(false), timeoutMs);
    this.send(
      value,
      () => {
        if (number > this.knownSince) this.know(value, number);
        ended(true);
      },
      (failure) => ended(hasResponse(failure)),
    );
  }

  /** Something else was chosen instead. */
  drop() {
    clearTimeout(this.rest);
    this.isResting = false;
    this.settle();
  }

  private know(value: Value, since: number) {
    this.known = value;
    this.knownSince = since;
  }

  private settle() {
    if (!this.isResting && !this.isAwaited) this.shown.set(this.known);
  }
}
