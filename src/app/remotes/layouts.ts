import { RemoteRow } from '../ui/remote-layout';
import { RemoteState } from './remote-state';
import { television } from './television';

/** The keys of each type of appliance; air conditioners have a screen of their own. */
export const layouts: Record<string, ((remote: RemoteState) => RemoteRow[]) | undefined> = {
  TV: television,
};
