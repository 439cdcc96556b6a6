/** What the cloud asks its users. */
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

/** The answers stand in the form itself until they are sent. */
export interface SurveyQuestion {
  title: string;
  is_required?: boolean;
  /** How it is answered: other types than these cannot be. */
  field_type:
    'checkbox' | 'dropdown' | 'multiplechoice' | 'longanswer' | 'shortanswer' | 'date' | 'time';
  /** Several may be ticked where `field_type` is "checkbox". */
  options?: { option: string; response?: boolean }[];
  response?: string;
}

export interface SurveyAnswer {
  survey_id: string;
  answers: { question: string; response: string }[];
}
