/*
 * Checks `constructAnswers` and `validated` with the same cases, because both must agree on what
 * counts as an answer.
 */
import { SurveyForm, SurveyQuestion } from '../core/model/survey';
import { constructAnswers, validated } from './survey-answers';

/**
 * The first section has no `questions`, so every case also covers a missing list.
 */
const formOf = (question: Partial<SurveyQuestion>): SurveyForm => ({
  _id: 'form',
  title: 'Form',
  survey_sections: [
    { title: 'Nothing to answer' },
    { title: 'Home', questions: [{ title: 'Asked', field_type: 'shortanswer', ...question }] },
  ],
});
/**
 * Names the options by position: `ticked(true, false, true)` ticks "a" and "c" but not "b". The
 * letters suffice for three options.
 */
const ticked = (...responses: boolean[]) => ({
  field_type: 'checkbox' as const,
  options: responses.map((response, index) => ({ option: 'abc'[index]!, response })),
});

it.each<[string, Partial<SurveyQuestion>, string | undefined]>([
  ['the ticked options', ticked(true, false, true), 'a, c'],
  ['no option', ticked(false, false), undefined],
  ['a blank', { response: ' ' }, ' '],
  ['a text that was deleted again', { response: '' }, undefined],
  ['"Select"', { field_type: 'dropdown', response: '' }, undefined],
])('decides whether %s is an answer', (_, question, response) => {
  const answers = response === undefined ? [] : [{ question: 'Asked', response }];
  expect(constructAnswers(formOf(question))).toEqual(answers);
  // A required question passes exactly when it has an answer; an optional one passes in every
  // case.
  expect(validated(formOf({ ...question, is_required: true }))).toBe(response !== undefined);
  expect(validated(formOf(question))).toBe(true);
});
