import { Directive } from '@angular/core';

const forbiddenCharacters = /[^\p{L}\p{M}\p{Join_Control} ]/gu;

/** Removes digits and symbols from what was added to a text; what it contained before stays. */
export function filterAddedText(before: string, after: string): string {
  const old = [...before];
  const now = [...after];
  const shorter = Math.min(old.length, now.length);
  let start = 0;
  while (start < shorter && old[start] === now[start]) start++;
  let same = 0;
  while (same < shorter - start && old.at(-1 - same) === now.at(-1 - same)) same++;
  const end = now.length - same;
  const added = now.slice(start, end).join('').replace(forbiddenCharacters, '');
  return now.slice(0, start).join('') + added + now.slice(end).join('');
}

/** Only letters and spaces can be typed into the field; pasted text is accepted as it is. */
@Directive({
  selector: 'ui-field[lettersOnly]',
  host: {
    '(beforeinput)': 'blockKey($event)',
    '(compositionstart)': 'onCompositionStart($event)',
    '(compositionend)': 'onCompositionEnd($event)',
  },
})
export class LettersOnly {
  private before = '';

  protected blockKey(event: Event) {
    const { inputType, data } = event as InputEvent;
    // Dictation and suggestions insert whole words, which are treated like pasted text.
    const isKey = inputType === 'insertText' && [...(data ?? '')].length === 1;
    if (isKey && !filterAddedText('', data!)) event.preventDefault();
  }

  protected onCompositionStart({ target }: Event) {
    this.before = (target as HTMLInputElement).value;
  }

  /** Input methods that compose words ignore blocked keys and lose a word changed while composing. */
  protected onCompositionEnd({ target }: Event) {
    const field = target as HTMLInputElement;
    const { value, selectionEnd } = field;
    const text = filterAddedText(this.before, value);
    if (text === value) return;
    const caret = (selectionEnd ?? value.length) - (value.length - text.length);
    field.value = text;
    field.setSelectionRange(caret, caret);
    field.dispatchEvent(new Event('input', { bubbles: true }));
  }
}
