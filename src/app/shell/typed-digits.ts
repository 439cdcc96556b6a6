/** The zeros of other scripts; in each the digits up to nine follow. */
const zeros = [...'٠۰०௦౦೦൦'];

const toLatinDigit = (sign: string) => {
  const values = zeros.map((zero) => sign.charCodeAt(0) - zero.charCodeAt(0));
  return String(values.find((value) => value >= 0 && value < 10) ?? sign);
};

/**
 * Keyboards of other languages write digits of their own. Where a number, a telephone number or an
 * address is meant, they become 0 to 9 before anyone reads the field; all other texts stay as typed.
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
