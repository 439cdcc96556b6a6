/** The cloud's words for what a programme or a channel is. */
const labels: Record<string, string | undefined> = {
  Movie: 'GuideWord.movie',
  'TV-Series': 'GuideWord.series',
  Entertainment: 'GuideWord.entertainment',
  Kids: 'ProgrammeType.kids',
  Music: 'ProgrammeType.music',
  News: 'ProgrammeType.news',
  Sports: 'ProgrammeType.sports',
  Health: 'ProgrammeType.health',
  Travel: 'ProgrammeType.travel',
  Spiritual: 'ProgrammeType.spiritual',
  Astrology: 'ProgrammeType.astrology',
  Adventure: 'GuideWord.adventure',
  Comedy: 'GuideWord.comedy',
  Documentary: 'GuideWord.documentary',
  Drama: 'GuideWord.drama',
  Mystery: 'GuideWord.mystery',
  Romance: 'GuideWord.romance',
};

/** A type or genre as a text of the dictionary, where that knows it, or else as the cloud calls it. */
export const categoryLabel = (category = ''): string => labels[category] ?? category;
