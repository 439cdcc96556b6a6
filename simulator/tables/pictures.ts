/** A pseudo-random index below `count`, always the same for the same text. */
export function hashToIndex(text: string, count: number) {
  // FNV-1a over the UTF-16 units of the text. The start value and the steps below decide each
  // picture's look, so changing one redraws nearly everything.
  let hash = 0x811c9dc5;
  // `Math.imul` keeps the product within 32 bits; a plain `*` could exceed the exact range of a
  // number and lose low bits.
  for (let at = 0; at < text.length; at++) hash = Math.imul(hash ^ text.charCodeAt(at), 0x01000193);
  // Mixes high bits into the low ones, on which the remainder by a small even `count` depends.
  hash = Math.imul(hash ^ (hash >>> 15), 0x2c1b3c6d);
  // `>>> 0` makes the value unsigned, since a negative remainder would be no index. A `count` of 0
  // gives NaN, which `drawPoster` relies on for types without scenes.
  return ((hash ^ (hash >>> 13)) >>> 0) % count;
}

/**
 * Drawings use small units, and only the outer size is multiplied by four: a poster of 108 by 164
 * units is shown at 432 by 656. What reaches beyond the view box is cut off, and several scenes
 * count on that.
 */
const createSvg = (width: number, height: number, drawing: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width * 4}" height="${height * 4}" viewBox="0 0 ${width} ${height}">${drawing}</svg>`;
/**
 * The ampersand has to come first, or the one in `&lt;` would be escaped again. Quotes stay as
 * they are, so this suits text between tags, not attribute values.
 */
const escapeXml = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;');
const path = (fill: string, d: string) => `<path fill="${fill}" d="${d}"/>`;
const circle = (fill: string, x: number, y: number, r: number) =>
  `<circle fill="${fill}" cx="${x}" cy="${y}" r="${r}"/>`;
/**
 * With `round` at half the width the top becomes a semicircle; heads and arches are made this way.
 */
const rectangle = (fill: string, x: number, y: number, width: number, height: number, round = 0) =>
  `<rect fill="${fill}" x="${x}" y="${y}" width="${width}" height="${height}" rx="${round}"/>`;
/**
 * Joins the parts in index order, so later ones cover earlier ones.
 */
const repeat = (count: number, draw: (index: number) => string) =>
  Array.from({ length: count }, (_, index) => draw(index)).join('');

/** Background, two shades of it, the title's colour and an accent. */
type Colours = [ground: string, far: string, near: string, ink: string, bright: string];
/**
 * Each string holds five colours in the order of `Colours`; the cast does not check this. Adding
 * or removing a row changes the remainder, and with it the colours of most pictures.
 */
const palettes = [
  '#1f6070 #17495a #0f3140 #f4ead6 #e5573a',
  '#e9e0cf #86aabd #23445f #23304a #e0562f',
  '#7b2130 #57141f #33090f #f2c25c #f2c25c',
  '#eba23c #d5602d #84291c #fff4de #1f7078',
  '#2f6d50 #225540 #163a2b #f6efdc #f0b63f',
  '#f0bab0 #d98d86 #a5263d #7d1730 #1f6f78',
  '#1d2c59 #131e40 #0a1128 #ffdb8a #e5573a',
  '#8d4180 #63285c #3a1438 #fbe9c9 #f2bb3d',
  '#f4c440 #e5673a #5d7383 #4a2414 #fff8e6',
  '#a6d06c #5c9a43 #2f6b3a #1f4a2b #e5573a',
].map((colours) => colours.split(' ') as Colours);

/** Draws the picture below the title; `seed` varies it. */
type PosterScene = (colours: Colours, width: number, height: number, seed: string) => string;

/**
 * The peak lies at 30 to 70 percent of the width; the sun and the nearer hill mirror it. At width
 * 108 and index 0 the peak is at 32.4, the sun at 75.6.
 */
const hills: PosterScene = ([, far, near, , bright], w, h, seed) => {
  const peak = w * (0.3 + hashToIndex(seed, 5) / 10);
  const road = `M${w / 2 - 3} ${h * 0.72}h6L${w * 0.72} ${h}H${w * 0.28}z`;
  return `${circle(bright, w - peak, h * 0.48, h * 0.12)}${path(far, `M0 ${h * 0.7}L${peak} ${h * 0.42}L${w} ${h * 0.75}V${h}H0z`)}${path(near, `M0 ${h * 0.82}L${w - peak} ${h * 0.62}L${w} ${h * 0.85}V${h}H0z`)}${path(far, road)}`;
};
/**
 * Takes no seed, so two titles with this scene differ only in colours and lettering.
 */
const sea: PosterScene = ([, far, near, ink, bright], w, h) => {
  const sail = `M${w / 2} ${h * 0.4}v${h * 0.18}h-${h * 0.1}zM${w / 2 + 2} ${h * 0.44}v${h * 0.14}h${h * 0.09}z`;
  // Each wave starts a tenth of the height lower and is filled to the bottom. They are drawn after
  // the boat, so that the first one hides the lower hull.
  const wave = (index: number) =>
    path(
      index % 2 ? near : far,
      `M0 ${h * (0.62 + index * 0.1)}q${w / 8} -7 ${w / 4} 0t${w / 4} 0t${w / 4} 0t${w / 4} 0V${h}H0z`,
    );
  return `${circle(ink, w / 2, h * 0.5, h * 0.19)}${path(bright, sail)}${path(near, `M${w / 2 - 14} ${h * 0.59}h28l-6 9h-16z`)}${repeat(4, wave)}`;
};
const street: PosterScene = ([, far, near, ink, bright], w, h, seed) => {
  // One path forms gable and wall. The index is appended to the seed, so each of the four houses
  // gets its own height.
  const house = (index: number) => {
    const [x, top] = [(index * w) / 4, h * (0.45 + hashToIndex(seed + index, 4) / 20)];
    const roof = path(
      index % 2 ? near : far,
      `M${x} ${top + 9}l${w / 8} -9l${w / 8} 9V${h}h-${w / 4}z`,
    );
    // Six panes in two columns (`n % 2`) and three rows (`n >> 1`). About a third take the `far`
    // colour, which makes them vanish on the houses painted in that colour.
    const pane = (n: number) =>
      rectangle(
        hashToIndex(seed + index + n, 3) ? ink : far,
        x + w / 16 + (n % 2) * (w / 12),
        top + 16 + (n >> 1) * 14,
        w / 20,
        8,
      );
    return roof + repeat(6, pane);
  };
  return (
    repeat(4, house) +
    repeat(3, (index) => circle(bright, w * (0.2 + index * 0.3), h * 0.42 + index * 3, 4.5))
  );
};
const face: PosterScene = ([, far, near, ink, bright], w, h, seed) => {
  const [x, y, r] = [w / 2, h * 0.62, h * 0.21];
  // `side` is -1 or 1. Pupils sit at 0.38 of the radius and the whites at 0.42, so both eyes look
  // slightly inward.
  const eye = (side: number) =>
    circle('#fff', x + side * r * 0.42, y, r * 0.33) + circle('#16110c', x + side * r * 0.38, y, 4);
  const ears = hashToIndex(seed, 2)
    ? path(near, `M${x - r} ${y - r * 1.2}l${r} ${r * 0.5}l${r} -${r * 0.5}v${r * 1.4}h-${2 * r}z`)
    : circle(near, x - r * 0.8, y - r * 0.8, r * 0.4) +
      circle(near, x + r * 0.8, y - r * 0.8, r * 0.4);
  // The order matters: the head covers the inner parts of the ears, and the strip at the bottom
  // covers the body, which runs on past the edge.
  return `${circle(far, x, y, r * 1.55)}${ears}${rectangle(near, x - r, y - r, 2 * r, h, r)}${eye(-1)}${eye(1)}${path(bright, `M${x - 5} ${y + r * 0.35}h10l-5 9z`)}${path(ink, `M0 ${h - 7}h${w}v7H0z`)}`;
};
const fish: PosterScene = ([, far, near, ink, bright], w, h, seed) => {
  const [x, y, r] = [w * 0.46, h * (0.58 + hashToIndex(seed, 4) / 40), h * 0.15];
  // Further bubbles are higher and smaller, with radii 5, 4 and 3. A sixth one would have radius
  // 0.
  const bubble = (index: number) =>
    circle(far, w * (0.12 + index * 0.08), y - r * (1.3 + index * 0.4), 5 - index);
  const tail = path(near, `M${x + r * 1.2} ${y}l${r * 1.3} -${r}v${2 * r}z`);
  return `${path(far, `M0 ${h * 0.82}q${w / 4} -14 ${w / 2} 0t${w / 2} 0V${h}H0z`)}${tail}<ellipse cx="${x}" cy="${y}" rx="${r * 1.6}" ry="${r}" fill="${bright}"/>${circle('#fff', x - r * 0.8, y - r * 0.2, r * 0.28)}${circle(ink, x - r * 0.85, y - r * 0.2, r * 0.14)}${repeat(3, bubble)}`;
};
const discs: PosterScene = ([, far, near, ink, bright], w, h, seed) => {
  const [x, y, r] = [w * 0.62, h * 0.62, h * 0.3];
  // The largest disc is drawn first and each next one is 12 percent of `r` smaller; in reverse
  // order only the largest would be seen.
  const ring = (index: number) => circle(index % 2 ? far : near, x, y, r * (1 - index * 0.12));
  const arm = `<path d="M${w * 0.12} ${h * 0.92}L${x - r * 0.2} ${y - r * 0.3}" stroke="${ink}" stroke-width="5" stroke-linecap="round"/>`;
  return `${repeat(6, ring)}${circle(bright, x, y, r * 0.34)}${circle(near, x, y, 2.5)}${hashToIndex(seed, 2) ? arm : ''}`;
};
const globe: PosterScene = ([, far, near, ink, bright], w, h, seed) => {
  const [x, y, r] = [w / 2, h * 0.6, h * 0.27];
  // Two motifs in one: a non-zero index gives six rising bars, zero a globe. News has no other
  // scene, so its variety comes from here.
  if (hashToIndex(seed, 2))
    return repeat(6, (index) => {
      // Bars grow by 0.05 of the height, but the hashed part adds up to 0.075, so one may be lower
      // than its neighbour.
      const tall = h * (0.12 + index * 0.05 + hashToIndex(seed + index, 4) / 40);
      return rectangle(
        index === 5 ? bright : index % 2 ? near : far,
        w * (0.1 + index * 0.14),
        h * 0.94 - tall,
        w * 0.1,
        tall,
      );
    });
  const lines = [1, 0.55, 0.1].map(
    (part) => `<ellipse cx="${x}" cy="${y}" rx="${r * part}" ry="${r}"/>`,
  );
  return `${circle(far, x, y, r)}<g fill="none" stroke="${ink}" stroke-opacity=".5">${lines.join('')}<path d="M${x - r} ${y}h${2 * r}"/></g>${rectangle(bright, 0, h * 0.84, w, h * 0.16)}`;
};
const field: PosterScene = ([, far, near, ink, bright], w, h, seed) => {
  const ball = w * (0.3 + hashToIndex(seed, 5) / 10);
  return `${path(far, `M0 ${h * 0.55}H${w}V${h}H0z`)}${path(near, `M0 ${h * 0.7}H${w}v${h * 0.1}H0z`)}<circle cx="${w / 2}" cy="${h}" r="${h * 0.25}" fill="none" stroke="${ink}" stroke-width="2"/>${circle(bright, ball, h * 0.6, h * 0.13)}${path(ink, `M${ball - h * 0.12} ${h * 0.58}q${h * 0.12} -8 ${h * 0.24} 0v3q-${h * 0.12} -8 -${h * 0.24} 0z`)}`;
};
const leaves: PosterScene = ([, far, near, , bright], w, h, seed) => {
  // The leaves turn about the middle of the lower edge, from -65 to 65 degrees in steps of 26; the
  // seed tilts the whole fan by up to 13 more.
  const leaf = (index: number) =>
    `<path transform="translate(${w / 2} ${h}) rotate(${index * 26 - 65 + hashToIndex(seed, 14)})" fill="${[far, near, bright][index % 3]}" d="M0 0q-${h * 0.14} -${h * 0.25} 0 -${h * 0.5}q${h * 0.14} ${h * 0.25} 0 ${h * 0.5}z"/>`;
  return repeat(6, leaf);
};
const arch: PosterScene = ([, far, near, , bright], w, h) => {
  const gate = (index: number, fill: string) => {
    // The radius is both half the width and the corner rounding, which gives a round arch. Its
    // foot lies below the picture.
    const r = h * (0.26 - index * 0.07);
    return rectangle(fill, w / 2 - r, h * (0.38 + index * 0.08), 2 * r, h, r);
  };
  return `${gate(0, far)}${gate(1, near)}${circle(bright, w / 2, h * 0.68, h * 0.07)}${path(bright, `M${w / 2 - 3} ${h * 0.7}h6L${w / 2 + h * 0.08} ${h}h-${h * 0.16}z`)}`;
};
const stars: PosterScene = ([, far, near, ink, bright], w, h, seed) => {
  const spots = Array.from({ length: 7 }, (_, index) => [
    w * (0.1 + index * 0.13),
    h * (0.5 + hashToIndex(seed + index, 9) / 22),
  ]);
  // The crescent is a bright disc partly covered by a shifted one in the colour of the halo. With
  // another colour there the second disc would show.
  const moon =
    circle(bright, w * 0.7, h * 0.62, h * 0.15) + circle(far, w * 0.7 + 7, h * 0.62 - 4, h * 0.14);
  // Joining the pairs turns each into `x,y`, just the form that `points` takes.
  return `${circle(far, w * 0.7, h * 0.62, h * 0.28)}${moon}<polyline points="${spots.join(' ')}" fill="none" stroke="${near}"/>${spots.map(([x, y]) => circle(ink, x!, y!, 2)).join('')}`;
};

/** The motifs for each programme type, and whether its posters are upright. */
const scenesByType: Record<string, { upright?: true; scenes: PosterScene[] } | undefined> = {
  Movie: { upright: true, scenes: [hills, sea, arch, street, stars] },
  'TV-Series': { upright: true, scenes: [street, discs, hills, leaves] },
  Kids: { upright: true, scenes: [face, fish] },
  Music: { scenes: [discs] },
  News: { scenes: [globe] },
  Sports: { scenes: [field] },
  Health: { scenes: [leaves] },
  Travel: { scenes: [hills, sea] },
  Spiritual: { scenes: [arch] },
  Astrology: { scenes: [stars] },
};

/**
 * The names contain double quotes, so the attributes that use them are written in single quotes; a
 * single quote in a name would end the attribute early.
 */
const fonts = [
  'Impact, "Arial Narrow", "Liberation Sans Narrow", sans-serif',
  'Georgia, "DejaVu Serif", serif',
  '"Arial Black", Arial, sans-serif',
];

/** Breaks a text into lines and fits them to the width; `bottom` is the lower edge. */
function drawTitle(text: string, width: number, height: number, attributes: string) {
  const longest = text.length > 30 ? 16 : 9;
  // Fills lines greedily. The first word is taken whatever its length, and a longer word than
  // allowed gets a line of its own. "Paper Boats" has 11 characters, more than 9, and becomes two
  // lines; "The Map" stays one.
  const lines = text.split(' ').reduce<string[]>((done, word) => {
    const line = `${done.at(-1) ?? ''} ${word}`.trim();
    return line.length > longest && done.length ? [...done, word] : [...done.slice(0, -1), line];
  }, []);
  let bottom = 5;
  const drawn = lines.map((line) => {
    // The smallest of three limits wins: the line's share of the height, the width at 0.58 of the
    // size per character, and 26. For "Paper Boats" on an upright poster these are 27.9, 32.4 and
    // 26, so `bottom` ends at 5 + 2 * 26 = 57.
    const size = Math.min(height / lines.length, (width - 14) / (line.length * 0.58), 26);
    bottom += size;
    // `textLength` forces this width, so that a line stays inside the picture even if the viewer
    // substitutes a wider font.
    const fit = Math.min(width - 14, line.length * size * 0.62);
    return `<text x="${width / 2}" y="${bottom}" font-size="${size}" textLength="${fit}" lengthAdjust="spacingAndGlyphs" text-anchor="middle" font-weight="700" ${attributes}>${escapeXml(line)}</text>`;
  });
  return { drawn: drawn.join(''), bottom };
}

/** The picture for a picture field of a programme; undefined for an unknown type. */
export function drawPoster(field: string, type: string, title: string) {
  const { upright, scenes: choice = [] } = scenesByType[type] ?? {};
  // A type without an entry has an empty list; the index is then NaN and the scene undefined.
  const scene = choice[hashToIndex(title, choice.length)];
  if (!scene) return undefined;
  const colours = palettes[hashToIndex(title + type, palettes.length)]!;
  const [ground, , , ink] = colours;
  const translate = (drawing: string, by: number) =>
    `<g transform="translate(0 ${by})">${drawing}</g>`;
  if (field.startsWith('thumbnail')) {
    const [width, height] = [164, 92];
    // Thumbnails bear no title. The scene is drawn 115 high and moved up by 23, so its lower edge
    // meets the picture's at 92 and the empty upper part is cut off.
    const view = translate(scene(colours, width, height * 1.25, title), height * -0.25);
    return createSvg(width, height, rectangle(ground, 0, 0, width, height) + view);
  }
  const [width, height] = upright ? [108, 164] : [108, 92];
  // The added space gives another hash than the one that chose the scene.
  const font = `fill="${ink}" font-family='${fonts[hashToIndex(`${title} `, fonts.length)]}'`;
  const { drawn, bottom } = drawTitle(title, width, height * 0.34, font);
  // The scene moves down only if the title reaches below 32 percent of the height. With `bottom`
  // at 57 on a height of 164 that is 57 - 52.48, about 4.5 units. The title must therefore be laid
  // out first, though it is painted last.
  const view = translate(scene(colours, width, height, title), Math.max(0, bottom - height * 0.32));
  return createSvg(width, height, rectangle(ground, 0, 0, width, height) + view + drawn);
}

const skins = ['#e0ac88', '#c68a5f', '#8d5a3b', '#a86c48', '#f0c6a6'];
const hairs = ['#1a1210', '#6b3a22', '#0f0d0c', '#4a2a1a', '#9a948c'];

/** A portrait; undefined if the name has no last name. */
export function drawFace(name: string) {
  if (!name.includes(' ')) return undefined;
  // The suffix makes the choices independent. Without it skin and hair, both lists of five, would
  // always get the same index.
  const choose = <Thing>(list: Thing[], of: string) => list[hashToIndex(name + of, list.length)]!;
  const [, back, cloth, , bright] = choose(palettes, 'colours');
  const [skin, hair] = [choose(skins, 'skin'), choose(hairs, 'hair')];
  // Long hair is drawn before the head, so it shows only beside and below the face.
  const long = hashToIndex(name, 2) ? rectangle(hair, 26, 26, 48, 66, 22) : '';
  return createSvg(
    100,
    120,
    `${rectangle(back, 0, 0, 100, 120)}${long}${circle(hair, 50, 42, 25)}${rectangle(skin, 42, 58, 16, 30)}${rectangle(skin, 32, 32, 36, 44, 18)}${path(hair, 'M31 46q4 -18 19 -17t19 17q2 -26 -19 -27t-19 27z')}${path(hashToIndex(name, 3) ? bright : cloth, 'M10 120q2 -34 32 -36q8 8 16 0q30 2 32 36z')}`,
  );
}

/** A channel's logo: the network in large letters, the rest below. */
export function drawLogo(name: string) {
  const [network = '', ...rest] = name.split(' ');
  const [ground, far, , ink] = palettes[hashToIndex(name, palettes.length)]!;
  // The font depends on the network alone and the colours on the whole name: channels of one
  // network share their lettering but may differ in colour.
  const font = `fill="${ink}" font-family='${fonts[hashToIndex(network, fonts.length)]}'`;
  const line = (text: string, y: number, largest: number, more = '') => {
    // Keeps long text within the square: a network name keeps size 24 up to five letters, and six
    // give 20.
    const size = Math.min(largest, 120 / text.length);
    return `<text x="44" y="${y}" font-size="${size}" text-anchor="middle" font-weight="700" ${font} ${more}>${escapeXml(text)}</text>`;
  };
  // A name of one word gets no lower band, and its baseline moves from 42 to 52, nearer the
  // middle.
  const below = rest.length ? rectangle(far, 0, 58, 88, 30) + line(rest.join(' '), 78, 15) : '';
  return createSvg(
    88,
    88,
    rectangle(ground, 0, 0, 88, 88) + below + line(network, rest.length ? 42 : 52, 24),
  );
}
