import { modalOpener } from '../../core/dialogs/modal-opener';
import { SetTopBox } from '../set-top-box/set-top-box';

/** A channel as cards and rows show it. */
export interface ChannelCard {
  channelid: string;
  channel_name: string;
  thumbnail: string;
}

/** Opens a channel's schedule; resolves when it has closed. */
export function channelOpener() {
  const open = modalOpener();
  return async (channel: ChannelCard, box: SetTopBox): Promise<void> => {
    const { ChannelProgramsPage } = await import('./channel-programs.modal');
    await open({
      component: ChannelProgramsPage,
      componentProps: { channel, box },
      cssClass: 'wide',
    });
  };
}
