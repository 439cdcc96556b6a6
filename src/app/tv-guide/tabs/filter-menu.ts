/*
 * Asks for languages or a programme type and writes the answer to GuideFilters. The open function
 * offers the two topics and runs the question picked, while askFirstLanguages goes straight to the
 * languages. An answer is stored before the promise resolves to true, so the caller can reload
 * with the new filters at once.
 */
import { inject } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { translateLanguageName } from '../../core/language/language-name';
import { pickFromActionSheet } from '../../ui/prompts/pick-from-action-sheet';
import { pickOne } from '../../ui/prompts/pick-one';
import { pickSome } from '../../ui/prompts/pick-some';
import { programmeTypes } from '../programme/guide-section';
import { GuideFilters } from './guide-filters';

/** Lets the user change the guide's filters. Each function resolves to whether they did. */
export function filterMenu(availableLanguages: readonly string[]) {
  const filters = inject(GuideFilters);
  const say = inject(Say);
  const pick = pickOne();
  const pickMany = pickSome();
  const pickFilter = pickFromActionSheet({ cancel: false });

  const askLanguages = async (languages: readonly string[], onCancel?: () => void) => {
    const question = { head: 'EpgMainPage.selectLanguages', ok: 'EpgMainPage.ok' };
    const choices = languages.map((language) => ({
      label: translateLanguageName(language),
      value: language,
    }));
    const chosen = filters.languages();
    const answer = await pickMany({ ...question, chosen, ...(onCancel && { onCancel }) }, choices);
    // An empty array is truthy, so deselecting everything would be stored as an answer; only a
    // missing answer leaves the filters alone.
    if (answer) filters.setLanguages(answer);
    return !!answer;
  };
  /** Includes chosen languages that are no longer offered, so that they can be deselected. */
  const changeLanguages = () =>
    askLanguages([...new Set([...filters.languages(), ...availableLanguages])]);
  /** Cancelling the first question selects all languages. */
  const askFirstLanguages = () =>
    askLanguages(availableLanguages, () => filters.setLanguages(availableLanguages));

  const changeTypes = async () => {
    const all = { label: say.translate('EpgMainPage.allCategories'), value: programmeTypes };
    const single = programmeTypes.map((type) => ({
      label: say.translate(type.value),
      value: [type],
    }));
    // One chosen type preselects its own entry. Several types count as all, so with two chosen,
    // more has one element and the entry for all categories is preselected.
    const [only, ...more] = filters.types();
    const current = more.length ? all : single.find(({ value: [type] }) => type === only);
    const question = {
      head: 'EpgMainPage.selectCategory',
      ok: 'EpgMainPage.ok',
      chosen: current?.value,
    };
    const answer = await pick(question, [all, ...single]);
    if (answer) filters.setTypes(answer);
    return !!answer;
  };

  const open = async () => {
    const choices = [
      { label: say.translate('EpgMainPage.languages'), value: changeLanguages },
      { label: say.translate('EpgMainPage.category'), value: changeTypes },
    ];
    // The value of each choice is the function to run next. If nothing is picked, the optional
    // call is skipped and the result is false.
    const change = await pickFilter(choices, say.translate('EpgMainPage.filters'));
    return !!(await change?.());
  };
  return { open, askFirstLanguages };
}
