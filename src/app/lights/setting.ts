import { signal } from '@angular/core';
import { Err, Ok } from '../core/model/http-error';

/**
 * Something that a light can be set to. It shows the user's choice at once and tells the light the
 * last one, one request at a time. What the light reports is shown without being sent back, but not
 * while a choice is on its way; after a refusal what was true is shown again.
 */
export class Setting<Value> {
  private readonly shown;
  readonly value;
  private known: Value;
  private isNews = false;
  private rest?: ReturnType<typeof setTimeout>;
  /** A choice that has not left yet; it is "due" when only an answer is awaited. */
  private waiting: false | 'resting' | 'due' = false;
  private isSending = false;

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
    this.waiting = 'resting';
    if (restMs) this.rest = setTimeout(() => this.flush(), restMs);
    else this.flush();
  }

  /** The light, or what is remembered of it, says so. */
  told(value: Value) {
    this.known = value;
    this.isNews = true;
    this.settle();
  }

  /** Sends what waits for the user to rest. */
  flush() {
    if (!this.waiting) return;
    clearTimeout(this.rest);
    this.waiting = this.isSending && 'due';
    if (this.isSending) return;
    const value = this.shown();
    this.isSending = true;
    this.isNews = false;
    const ended = (agreed: boolean) => {
      this.isSending = false;
      if (agreed && !this.isNews) this.known = value;
      if (this.waiting === 'due') this.flush();
      else this.settle();
    };
    this.send(
      value,
      () => ended(true),
      () => ended(false),
    );
  }

  /** Something else was chosen instead. */
  drop() {
    clearTimeout(this.rest);
    this.waiting = false;
    this.settle();
  }

  private settle() {
    if (!this.waiting && !this.isSending) this.shown.set(this.known);
  }
}
