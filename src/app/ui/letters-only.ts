import { Directive } from '@angular/core';

const forbiddenCharacters = /[^\p{L}\p{M}\p{Join_Control} ]/gu;

/** Takes digits and signs out of what a text has gained; what it held before stays. */
export function filterAddedText(before: string, after: string): string {
  const [old, now] = [[...before], [...after]];
  const shorter = Math.min(old.length, now.length);
  let start = 0;
  while (start < shorter && old[start] === now[start]) start++;
  let same = 0;
  while (same < shorter - start && old.at(-1 - same) === now.at(-1 - same)) same++;
  const end = now.length - same;
  const added = now.slice(start, end).join('').replace(forbiddenCharacters, '');
  return now.slice(0, start).join('') + added + now.slice(end).join('');
}

/** Letters and blanks can be typed into the field; a pasted text is taken as it is. */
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
    // What comes whole, from dictation or a suggestion, is like a pasted text.
    const isKey = inputType === 'insertText' && [...(data ?? '')].length === 1;
    if (isKey && !filterAddedText('', data!)) event.preventDefault();
  }

  protected onCompositionStart({ target }: Event) {
    this.before = (target as HTMLInputElement).value;
  }

  /** Keyboards that put words together cannot be refused a key, and a word that changes under them is lost. */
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
