import { Airing, Programme } from '../../core/model/guide';

/** Returns the picture that fits a card best; empty if there is none. */
export const programPosterPipe = (program?: Programme): string =>
  program?.posterw154 ||
  program?.posterw92 ||
  program?.poster ||
  program?.thumbnailw92 ||
  program?.thumbnailw154 ||
  program?.thumbnail ||
  program?.thumbnailw780 ||
  '';

/** Returns the pictures to try in turn. */
export const getPosterUrls = (
  program?: Programme,
  preferredUrl = programPosterPipe(program),
): string[] =>
  [
    preferredUrl,
    program?.poster || program?.posterw92 || program?.posterw154,
    'assets/img/unavailable.svg',
  ].flatMap((url) => url || []);

/** Prefers the title of the series to that of the episode. */
export const titleOf = ({ mainprogramname, name = '' }: Programme): string =>
  mainprogramname || name;

/** The cloud names airings "Movie" until the channel has announced a title. */
export const hasTitle = ({ program }: Airing): boolean => program.name !== 'Movie';
