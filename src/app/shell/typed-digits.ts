/** The zero of each script; the digits up to nine follow it in Unicode. */
const zeros = [...'٠۰०௦౦೦൦'];

const toLatinDigit = (digit: string) => {
  const values = zeros.map((zero) => digit.charCodeAt(0) - zero.charCodeAt(0));
  return String(values.find((value) => value >= 0 && value < 10) ?? digit);
};

/**
 * Keyboards of other languages type digits of their own script. In fields for numbers, phone
 * numbers and email addresses they become 0 to 9; other fields keep them.
 */
export function normalizeTypedDigits() {
  const normalize = (event: Event) => {
    const field = event.composedPath()[0] as HTMLInputElement;
    if (!['numeric', 'decimal', 'tel', 'email'].includes(field.inputMode)) return;
    const { value, selectionStart, selectionEnd } = field;
    const text = value.replace(/\p{Nd}/gu, toLatinDigit);
    if (text === value) return;
    field.value = text;
    field.setSelectionRange(selectionStart, selectionEnd);
  };
  document.addEventListener('input', normalize, { capture: true });
}
