/** Latin words that belong there: those of the language itself, and what people have called their things. */
export interface Known {
  /**
   * Compared with whole words in exact case.
   */
  latin: string[];
  /**
   * Cut out of a text before its words are looked at, so a name may hold several words.
   */
  names: string[];
}

/**
 * What is wrong with what is shown on top. Only `isAtEnd` nothing more can be scrolled out from under the
 * round buttons. It runs in the page, so it must hold all it needs.
 */
export function findFaults(
  shown: Element,
  { known, isAtEnd }: { known: Known | null; isAtEnd: boolean },
): string[] {
  const { innerWidth: width, innerHeight: height } = window;
  const found = new Set<string>();
  const short = (text: string | null) => (text ?? '').replace(/\s+/g, ' ').trim().slice(0, 60);

  /** An element and all around it, also out of shadow roots and slots. */
  function* outwards(element: Element | null): Generator<Element> {
    // A slotted element continues at its slot, and the top of a shadow root at its host. The walk
    // ends after the root element of the document.
    for (let at = element; at;) {
      yield at;
      const root = at.getRootNode();
      at = at.assignedSlot ?? at.parentElement ?? (root instanceof ShadowRoot ? root.host : null);
    }
  }
  const isWithin = (inner: Element, outer: Element) => [...outwards(inner)].includes(outer);
  // The document reports only the host of a shadow root, so the search goes down root by root. It
  // stops when the hit is not in the root just asked; otherwise the same host could come back
  // without end.
  const topmostAt = (x: number, y: number) => {
    let at = document.elementFromPoint(x, y);
    for (;;) {
      const inner = at?.shadowRoot?.elementFromPoint(x, y);
      if (!inner || inner.getRootNode() !== at?.shadowRoot) return at;
      at = inner;
    }
  };
  const isSeen = (element: Element) =>
    element.checkVisibility({ opacityProperty: true, visibilityProperty: true });

  interface Box {
    left: number;
    top: number;
    right: number;
    bottom: number;
  }
  // Boxes that lie apart give a negative size: 0–100 and 150–200 become left 150, right 100.
  // Callers rely on this to see that nothing is shared.
  const shared = (one: Box, other: Box): Box => ({
    left: Math.max(one.left, other.left),
    top: Math.max(one.top, other.top),
    right: Math.min(one.right, other.right),
    bottom: Math.min(one.bottom, other.bottom),
  });
  /** How much of the page an element can be seen through, and whether the rest can be scrolled there. */
  function windowOf(element: Element) {
    // These bounds stand for no limit until an ancestor clips.
    let open: Box = { left: -1e6, top: -1e6, right: 1e6, bottom: 1e6 };
    for (const at of outwards(element)) {
      const { overflowX, overflowY, textOverflow } = getComputedStyle(at);
      // The walk stops at the nearest scroller, since what it hides can be scrolled into view. Its
      // own box is not part of `open`.
      if (/auto|scroll/.test(overflowX + overflowY)) return { open, scroller: at };
      if (overflowX === 'visible' && overflowY === 'visible') continue;
      // Each clipping ancestor narrows the window. If an ellipsis really shortens the text, the
      // window loses all its width, so the text is reported as cut off.
      open = shared(open, at.getBoundingClientRect());
      // An ellipsis takes no more room than there is.
      if (textOverflow === 'ellipsis' && at.scrollWidth > at.clientWidth + 1)
        open = { ...open, right: open.left };
    }
    return { open };
  }

  const elements: Element[] = [];
  // `querySelectorAll` does not enter shadow roots, so each one is collected separately.
  const collect = (root: ParentNode) => {
    for (const element of root.querySelectorAll('*')) {
      elements.push(element);
      if (element.shadowRoot) collect(element.shadowRoot);
    }
  };
  collect(shown);
  const bar = document.querySelector('ion-tab-bar');
  // The tab bar may lie outside `shown`, yet it is on the screen with a page of the tabs.
  if (bar && shown.closest('ion-tabs')) collect(bar);

  const texts: { text: string; lines: Box[] }[] = [];
  for (const element of elements) {
    if (/^(STYLE|SCRIPT)$/.test(element.tagName) || !isSeen(element)) continue;
    for (const node of element.childNodes) {
      const text = node.nodeType === Node.TEXT_NODE ? short(node.textContent) : '';
      if (!text) continue;
      const range = document.createRange();
      range.selectNodeContents(node);
      const all = range.getBoundingClientRect();
      // The probe is kept inside the page sideways, so that text running out there is still found:
      // at width 390, a text from 380 to 460 is probed at 388 instead of 420. Above and below
      // there is no such clamp; those texts are skipped.
      const x = Math.min(Math.max((all.left + all.right) / 2, 1), width - 2);
      const y = (all.top + all.bottom) / 2;
      if (all.width < 2 || all.height < 2 || y < 0 || y >= height) continue;
      // Only what lies on top is read.
      const top = topmostAt(x, y);
      // The hit may be inside the element or around it. Anything unrelated, such as a dialog on
      // top, means that the text is hidden.
      if (!top || !(isWithin(top, element) || isWithin(element, top))) continue;

      const { open, scroller } = windowOf(element);
      if (
        all.left < open.left - 2 ||
        all.right > open.right + 2 ||
        all.top < open.top - 3 ||
        all.bottom > open.bottom + 3
      )
        found.add(`cut off: ${text}`);
      else if (!scroller && (all.left < -1 || all.right > width + 1)) found.add(`outside: ${text}`);
      // Single lines are kept, as one box around a wrapped text would also cover empty space.
      // Clipping them to the window keeps hidden parts from counting as overlaps.
      texts.push({ text, lines: [...range.getClientRects()].map((line) => shared(line, open)) });

      if (!known) continue;
      // Names go first, then quotations in «»; one that lost its closing mark when `short` cut the
      // text at 60 characters counts to the end. Of "«Lamp» Open" only "Open" is compared.
      const rest = known.names.reduce((left, name) => left.replaceAll(name, ' '), text);
      const words = rest.replace(/«.*?(»|$)/g, ' ').match(/[a-z]{3,}/gi) ?? [];
      if (words.some((word) => !known.latin.includes(word))) found.add(`English: ${text}`);
    }
  }

  // Neighbouring lines may touch slightly. Boxes 20 and 10 high overlap only if they share more
  // than 4 pixels of height and more than 3 of width.
  const touch = (one: Box, other: Box) => {
    const { left, right, top, bottom } = shared(one, other);
    const lower = Math.min(one.bottom - one.top, other.bottom - other.top);
    return right - left > 3 && bottom - top > 0.4 * lower;
  };
  for (const [at, one] of texts.entries())
    for (const other of texts.slice(at + 1))
      if (one.lines.some((line) => other.lines.some((another) => touch(line, another))))
        found.add(`overlap: ${one.text} / ${other.text}`);

  for (const element of isAtEnd ? elements : []) {
    if (!element.matches('button, a[href], input, textarea, [role=button], ion-select')) continue;
    if (!isSeen(element) || element.closest('[aria-hidden=true], [inert]')) continue;
    const { left, right, top, bottom } = element.getBoundingClientRect();
    const [x, y] = [(left + right) / 2, (top + bottom) / 2];
    const { open, scroller } = windowOf(element);
    // Here the scroller's box does count: a control scrolled out of it is not covered, merely
    // elsewhere.
    const view = shared(open, scroller?.getBoundingClientRect() ?? open);
    const isInView = x > view.left && x < view.right && y > view.top && y < view.bottom;
    if (!isInView || right - left < 8 || getComputedStyle(element).clipPath !== 'none') continue;
    // Only these elements count as covers. The next line drops a hit that belongs to the control
    // itself or surrounds it.
    const cover = topmostAt(x, y)?.closest('ion-fab-button, ion-footer, button');
    if (!cover || isWithin(cover, element) || isWithin(element, cover)) continue;
    found.add(`covered: ${short(element.getAttribute('aria-label') ?? element.textContent)}`);
  }
  return [...found];
}
