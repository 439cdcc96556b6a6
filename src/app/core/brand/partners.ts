export interface Partner {
  company_name: string;
  /** Offers the cameras and door bells of the Tuya platform. */
  enable_ty?: true;
  /** Lets people outside India sign up. */
  enable_intl?: true;
}

/** The white-label brands by the name that their build's environment gives. */
export const partners: Record<string, Partner | undefined> = {
  WUBO: { company_name: 'WUBO', enable_ty: true, enable_intl: true },
  Debrom: { company_name: 'Debrom', enable_ty: true },
  Halvane: { company_name: 'Halvane', enable_intl: true },
};
