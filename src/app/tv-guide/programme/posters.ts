import { Airing, Programme } from '../../core/model/guide';

/** The picture of a programme, as it fits a card; nothing when it has none. */
export const programPosterPipe = (program?: Programme): string =>
  program?.posterw154 ||
  program?.posterw92 ||
  program?.poster ||
  program?.thumbnailw92 ||
  program?.thumbnailw154 ||
  program?.thumbnail ||
  program?.thumbnailw780 ||
  '';

/** What is shown of a programme, one after the other as each fails to load. */
export const getPosterUrls = (program?: Programme, first = programPosterPipe(program)): string[] =>
  [
    first,
    program?.poster || program?.posterw92 || program?.posterw154,
    'assets/img/unavailable.svg',
  ].flatMap((address) => address || []);

/** A series goes before its episodes. */
export const titleOf = ({ mainprogramname, name = '' }: Programme): string =>
  mainprogramname || name;

/** Where a channel has not told yet what it will show, the guide says only "Movie". */
export const hasTitle = ({ program }: Airing): boolean => program.name !== 'Movie';
