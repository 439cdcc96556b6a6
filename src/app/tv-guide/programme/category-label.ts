/** Dictionary keys by the cloud's names of types and genres. */
const labels: Record<string, string | undefined> = {
  Movie: 'CategoryLabel.movie',
  'TV-Series': 'CategoryLabel.series',
  Entertainment: 'CategoryLabel.entertainment',
  Kids: 'ProgrammeType.kids',
  Music: 'ProgrammeType.music',
  News: 'ProgrammeType.news',
  Sports: 'ProgrammeType.sports',
  Health: 'ProgrammeType.health',
  Travel: 'ProgrammeType.travel',
  Spiritual: 'ProgrammeType.spiritual',
  Astrology: 'ProgrammeType.astrology',
  Adventure: 'CategoryLabel.adventure',
  Comedy: 'CategoryLabel.comedy',
  Documentary: 'CategoryLabel.documentary',
  Drama: 'CategoryLabel.drama',
  Mystery: 'CategoryLabel.mystery',
  Romance: 'CategoryLabel.romance',
};

/** Returns the dictionary key of a type or genre, or the cloud's name if there is none. */
export const categoryLabel = (category = ''): string => labels[category] ?? category;
