/*
 * Reduces each question of a form to one answer text, which serves both to check the required
 * questions and to build the list to send.
 */
import { SurveyAnswer, SurveyForm, SurveyQuestion } from '../core/model/survey';

const questionsOf = ({ survey_sections }: SurveyForm) =>
  (survey_sections ?? []).flatMap(({ questions }) => questions ?? []);

/**
 * An empty text means unanswered, which both functions below test by truthiness. Ticked options
 * "a" and "c" become "a, c", and none become an empty text. A single blank is not trimmed and
 * counts as an answer.
 */
const answerTo = ({ field_type, options, response = '' }: SurveyQuestion) =>
  field_type === 'checkbox'
    ? (options ?? [])
        .filter((one) => one.response)
        .map(({ option }) => option)
        .join(', ')
    : response;

/** Whether all required questions are answered. */
export const validated = (form: SurveyForm) =>
  questionsOf(form).every((question) => !question.is_required || answerTo(question));

/** The answers to send, without unanswered questions. */
export const constructAnswers = (form: SurveyForm): SurveyAnswer['answers'] =>
  questionsOf(form)
    .map((question) => ({ question: question.title, response: answerTo(question) }))
    .filter(({ response }) => response);
