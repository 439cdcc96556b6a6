export interface Partner {
  company_name: string;
  /** Offers cameras and doorbells of the Tuya platform. */
  enable_ty?: true;
  /** Allows users outside India to sign up. */
  enable_intl?: true;
}

/** The white-label partners, by the `name` in their environment. */
export const partners: Record<string, Partner | undefined> = {
  WUBO: { company_name: 'WUBO', enable_ty: true, enable_intl: true },
  Debrom: { company_name: 'Debrom', enable_ty: true },
  Halvane: { company_name: 'Halvane', enable_intl: true },
};
