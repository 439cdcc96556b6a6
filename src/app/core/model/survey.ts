/** A survey among the users. */
export interface SurveyForm {
  _id: string;
  title: string;
  description?: string;
  survey_sections?: SurveySection[];
}

interface SurveySection {
  title: string;
  description?: string;
  questions?: SurveyQuestion[];
}

/** Answers are stored in the question itself until they are sent. */
export interface SurveyQuestion {
  title: string;
  is_required?: boolean;
  /** The input to show. Questions of other types cannot be answered. */
  field_type:
    'checkbox' | 'dropdown' | 'multiplechoice' | 'longanswer' | 'shortanswer' | 'date' | 'time';
  /** Only "checkbox" allows several answers. */
  options?: { option: string; response?: boolean }[];
  response?: string;
}

export interface SurveyAnswer {
  survey_id: string;
  answers: { question: string; response: string }[];
}
