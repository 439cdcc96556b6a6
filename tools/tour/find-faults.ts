/**
 * Measures the rendered text, icons and controls of one page or dialog and returns a list of
 * readable fault messages. It first gathers the elements, shadow roots included, and then makes
 * three passes over them. The text pass reports clipped, broken and untranslated text and records
 * the visible line boxes, which are afterwards compared in pairs for overlap. The icon pass looks
 * for drawings that are too small, and the last pass for controls whose centre lies under
 * something else. All passes add to one set of messages, and positions are relative to the
 * viewport, so the result depends on how far the page is scrolled.
 */
interface FaultOptions {
  /** Names given by users, the longest first. */
  names: string[];
  /** Latin words that belong to the language; null in English. */
  latin: string[] | null;
  isAtEnd: boolean;
}

/**
 * Finds layout faults on the top page or dialog. Runs in the page, so it must not use anything
 * outside; controls are checked for covers only when scrolled to the end (`isAtEnd`).
 */
export function findFaults(shown: Element, { names, latin, isAtEnd }: FaultOptions): string[] {
  const { innerWidth: width, innerHeight: height } = window;
  // A set, so the same message from several elements is reported once.
  const found = new Set<string>();
  const shorten = (text: string | null) => (text ?? '').replace(/\s+/g, ' ').trim().slice(0, 60);

  /** Also removes web addresses. */
  const removeNames = (text: string) =>
    names.reduce((left, name) => left.replaceAll(name, ' '), text.replace(/\w+:\/\/\S+/g, ' '));

  /** The element and its ancestors, through shadow roots and slots. */
  function* listAncestors(element: Element | null): Generator<Element> {
    for (let at = element; at;) {
      yield at;
      const root = at.getRootNode();
      // The slot comes first because a slotted element is laid out and clipped where its slot
      // stands, not where its parent is.
      at = at.assignedSlot ?? at.parentElement ?? (root instanceof ShadowRoot ? root.host : null);
    }
  }
  const isWithin = (inner: Element, outer: Element) => [...listAncestors(inner)].includes(outer);
  const findTopmost = (x: number, y: number) => {
    let at = document.elementFromPoint(x, y);
    for (;;) {
      const inner = at?.shadowRoot?.elementFromPoint(x, y);
      // A shadow root can answer with an element outside itself, such as its own host; going on
      // from there might never end.
      if (!inner || inner.getRootNode() !== at?.shadowRoot) return at;
      at = inner;
    }
  };
  const isVisible = (element: Element) =>
    element.checkVisibility({ opacityProperty: true, visibilityProperty: true });

  interface Box {
    left: number;
    top: number;
    right: number;
    bottom: number;
  }
  const intersect = (one: Box, other: Box): Box => ({
    left: Math.max(one.left, other.left),
    top: Math.max(one.top, other.top),
    right: Math.min(one.right, other.right),
    bottom: Math.min(one.bottom, other.bottom),
  });
  /**
   * The area in which an element is visible; with `scroller` if the rest can be scrolled into view.
   */
  function findVisibleArea(element: Element) {
    // A million pixels each way stands for "not clipped yet".
    let open: Box = { left: -1e6, top: -1e6, right: 1e6, bottom: 1e6 };
    let hasDots = false;
    for (const at of listAncestors(element)) {
      const style = getComputedStyle(at);
      const { overflowX, overflowY, textOverflow, webkitLineClamp } = style;
      // Returns before the scroller's own box is applied, so text beyond its edge does not count
      // as cut off; only clips inside the scroller do.
      if (/auto|scroll/.test(overflowX + overflowY)) return { open, hasDots, scroller: at };
      // Paint containment clips the content even where overflow is visible.
      const isPainted = style.contentVisibility === 'auto' || /paint|content/.test(style.contain);
      if (overflowX === 'visible' && overflowY === 'visible' && !isPainted) continue;
      open = intersect(open, at.getBoundingClientRect());
      hasDots ||= textOverflow === 'ellipsis' || webkitLineClamp !== 'none';
      // With an ellipsis the text ends at the visible width: mark it as cut off.
      if (textOverflow === 'ellipsis' && at.scrollWidth > at.clientWidth + 1)
        open = { ...open, right: open.left };
    }
    return { open, hasDots };
  }

  const elements: Element[] = [];
  const collectElements = (root: ParentNode) => {
    for (const element of root.querySelectorAll('*')) {
      elements.push(element);
      // querySelectorAll does not enter shadow roots, so each one is searched separately.
      if (element.shadowRoot) collectElements(element.shadowRoot);
    }
  };
  collectElements(shown);
  const bar = document.querySelector('ion-tab-bar');
  // The tab bar is checked too, but only if what is shown lies within the tabs.
  if (bar && shown.closest('ion-tabs')) collectElements(bar);

  const countLines = (node: Node, start: number, end: number) => {
    const range = document.createRange();
    range.setStart(node, start);
    range.setEnd(node, end);
    // Counts the different bottom edges, rounded so that fractions do not make extra lines: 100.2
    // and 100.4 are one line.
    return new Set([...range.getClientRects()].map(({ bottom }) => Math.round(bottom))).size;
  };

  const texts: { text: string; lines: Box[] }[] = [];
  for (const element of elements) {
    if (/^(STYLE|SCRIPT)$/.test(element.tagName) || !isVisible(element)) continue;
    for (const node of element.childNodes) {
      const text = node.nodeType === Node.TEXT_NODE ? shorten(node.textContent) : '';
      if (!text) continue;
      const range = document.createRange();
      range.selectNodeContents(node);
      const all = range.getBoundingClientRect();
      // Keeps the point on the screen, where elementFromPoint can find something: on a width of
      // 360, text from 300 to 460 has its middle at 380 and is probed at 358.
      const x = Math.min(Math.max((all.left + all.right) / 2, 1), width - 2);
      const y = (all.top + all.bottom) / 2;
      if (all.width < 2 || all.height < 2 || y < 0 || y >= height) continue;
      // Text below something else is ignored.
      const top = findTopmost(x, y);
      if (!top || !(isWithin(top, element) || isWithin(element, top))) continue;

      // Ranges need offsets into the raw text; `text` has its spaces collapsed and is cut to 60
      // characters.
      const whole = node.textContent!;
      // Longest first matters here: taking out "Living Room" before "Living Room TV" would leave
      // "TV" behind as an English word.
      const unnamed = removeNames(whole);
      const { open, scroller, hasDots } = findVisibleArea(element);
      // With the name "Living Room", "Living Room 2" leaves no letter and may be shortened, while
      // "Living Room Settings" has to fit.
      if (hasDots && !/\p{L}/u.test(unnamed)) {
        // Long names may end in an ellipsis.
      } else if (
        all.left < open.left - 2 ||
        all.right > open.right + 2 ||
        all.top < open.top - 3 ||
        all.bottom > open.bottom + 3
      )
        found.add(`cut off: ${text}`);
      else if (!scroller && (all.left < -1 || all.right > width + 1)) found.add(`outside: ${text}`);
      // Hidden parts cannot overlap anything. Text marked as cut off by an ellipsis has an area
      // without width, so it drops out of the comparison.
      texts.push({ text, lines: [...range.getClientRects()].map((line) => intersect(line, open)) });

      // Text on one line has no broken words. Combining marks and joiners belong to the word, or
      // Indic words would be split at them.
      for (const word of countLines(node, 0, whole.length) > 1
        ? whole.matchAll(/[\p{L}\p{M}\u200c\u200d]+/gu)
        : [])
        if (countLines(node, word.index, word.index + word[0].length) > 1)
          found.add(`broken inside: ${word[0]}`);

      const words = unnamed.match(/[a-z]{3,}/gi) ?? [];
      // The comparison is exact, including capitals; words under three letters are not looked at.
      if (latin && words.some((word) => !latin.includes(word))) found.add(`English: ${text}`);
    }
  }

  /** An icon's size without padding and before transforms, which also turn tiles over. */
  const measureDrawing = (icon: Element) => {
    const style = getComputedStyle(icon.shadowRoot?.querySelector('svg') ?? icon);
    // With border-box the computed size includes the padding: 24 px with 6 px on both sides leaves
    // a drawing of 12 px. A masked icon keeps its full size.
    const hasInnerPadding = style.boxSizing === 'border-box' && style.maskImage === 'none';
    const subtract = (size: string, ...insets: string[]) =>
      insets.reduce(
        (rest, inset) => rest - (hasInnerPadding ? parseFloat(inset) : 0),
        parseFloat(size) || 0,
      );
    return {
      width: subtract(style.width, style.paddingLeft, style.paddingRight),
      height: subtract(style.height, style.paddingTop, style.paddingBottom),
    };
  };
  for (const element of elements) {
    const isIcon =
      element.matches('ion-icon, svg, img, [class*=flaticon-]') ||
      getComputedStyle(element).maskImage.includes('url(');
    // The svg inside an ion-icon is measured through its host, so it is not reported a second
    // time.
    const isPartOfIcon = !!(element.getRootNode() as ShadowRoot).host?.matches('ion-icon');
    if (!isIcon || isPartOfIcon || !isVisible(element)) continue;
    // In this loop these names hide the window's width and height.
    const { width, height } = measureDrawing(element);
    if (width >= 12 && height >= 12) continue;
    const labelled = element.closest('[aria-label], button, ion-item, li') ?? element.parentElement;
    const label = labelled?.getAttribute('aria-label') ?? shorten(labelled?.textContent ?? '');
    const name = `${element.tagName.toLowerCase()} ${element.getAttribute('class') ?? ''}`.trim();
    found.add(`icon of ${Math.round(width)}×${Math.round(height)} px: ${name} in "${label}"`);
  }

  const doOverlap = (one: Box, other: Box) => {
    const { left, right, top, bottom } = intersect(one, other);
    const lower = Math.min(one.bottom - one.top, other.bottom - other.top);
    return right - left > 3 && bottom - top > 0.4 * lower;
  };
  for (const [at, one] of texts.entries())
    for (const other of texts.slice(at + 1))
      if (one.lines.some((line) => other.lines.some((another) => doOverlap(line, another))))
        found.add(`overlap: ${one.text} / ${other.text}`);

  for (const element of isAtEnd ? elements : []) {
    if (!element.matches('button, a[href], input, textarea, [role=button], ion-select')) continue;
    if (!isVisible(element) || element.closest('[aria-hidden=true], [inert]')) continue;
    const { left, right, top, bottom } = element.getBoundingClientRect();
    const [x, y] = [(left + right) / 2, (top + bottom) / 2];
    // Unlike findVisibleArea, this also clips at scrollers, since a control must be in view now
    // for its centre to be probed.
    const view = [...listAncestors(element)]
      .filter((ancestor) => getComputedStyle(ancestor).overflow !== 'visible')
      .map((ancestor) => ancestor.getBoundingClientRect())
      .reduce<Box>(intersect, { left: 0, top: 0, right: width, bottom: height });
    const isInView = x > view.left && x < view.right && y > view.top && y < view.bottom;
    if (!isInView || right - left < 8 || getComputedStyle(element).clipPath !== 'none') continue;
    const cover = findTopmost(x, y)?.closest('ion-footer, button');
    // A button's own content, or a button around the control, is no cover.
    if (!cover || isWithin(cover, element) || isWithin(element, cover)) continue;
    found.add(`covered: ${shorten(element.getAttribute('aria-label') ?? element.textContent)}`);
  }
  return [...found];
}
