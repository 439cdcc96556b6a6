import { SurveyAnswer, SurveyForm, SurveyQuestion } from '../core/model/survey';

const questionsOf = ({ survey_sections }: SurveyForm) =>
  (survey_sections ?? []).flatMap(({ questions }) => questions ?? []);

const answerTo = ({ field_type, options, response = '' }: SurveyQuestion) =>
  field_type === 'checkbox'
    ? (options ?? [])
        .filter((one) => one.response)
        .map(({ option }) => option)
        .join(', ')
    : response;

/** Whether every question that must be answered is. */
export const validated = (form: SurveyForm) =>
  questionsOf(form).every((question) => !question.is_required || answerTo(question));

/** What is sent: questions without an answer are left out. */
export const constructAnswers = (form: SurveyForm): SurveyAnswer['answers'] =>
  questionsOf(form)
    .map((question) => ({ question: question.title, response: answerTo(question) }))
    .filter(({ response }) => response);
