/*
 * Carries curtain moves to a device over the cloud or the LAN. Both ways are handed as functions
 * to the shared sender, which picks one and may try the other after a failure. The cloud gets a
 * position as it is; for the LAN it is first turned into a plain move. Both ways work on the same
 * pending command, marked as sent just before its request.
 */
import { inject } from '@angular/core';
import { Say } from '../dialogs/say.service';
import { makeErrObj } from '../model/http-error';
import { CloudApi } from '../rest/data.service';
import { LocalCommService } from '../transport/local-comm.service';
import { CommandFailure, CommandSender } from './command-sender';
import { LiveDevice } from './live-device';
import { PendingCommand } from './pending-command';
import { curtainCommand, CurtainMove, curtainMoves } from './switch-command';

const acceptedTexts: Record<CurtainMove, string> = {
  open: 'DeviceCommands.open',
  close: 'DeviceCommands.close',
  stop: 'DeviceCommands.stop',
  set: 'DeviceCommands.set',
};

/** Over the LAN a curtain can be opened and closed, but not moved to a position between. */
export const positionNotSupported = new Error('The LAN supports no curtain positions');

/**
 * `stop` passes unchanged, position 0 becomes `close` and 100 becomes `open`. A position such as
 * 40, or `set` without one, throws.
 */
function toLanMove(move: CurtainMove, position?: number): CurtainMove {
  if (move !== 'set') return move;
  if (position === 0) return 'close';
  if (position === 100) return 'open';
  throw positionNotSupported;
}

/** Sends commands to curtains. */
export class CurtainSender {
  private readonly localComm = inject(LocalCommService);
  private readonly say = inject(Say);

  constructor(private readonly sender: CommandSender) {}

  /** Resolves to why it failed, or to undefined when the command was accepted. */
  send(
    curtain: LiveDevice,
    pending: PendingCommand,
    move: CurtainMove,
    position?: number,
  ): Promise<CommandFailure | undefined> {
    return this.sender.send(curtain, pending, {
      cloud: (ds) => this.sendViaCloud(ds, curtain, pending, move, position),
      lan: () => this.sendViaLan(curtain, pending, move, position),
    });
  }

  private sendViaCloud(
    ds: CloudApi,
    curtain: LiveDevice,
    pending: PendingCommand,
    move: CurtainMove,
    position?: number,
  ) {
    const askedMs = performance.now();
    pending.isSent = true;
    return new Promise<void>((resolve, reject) => {
      const onResponse = () => {
        // A replaced command must neither show its old position nor announce itself, but it still
        // resolves, because the cloud did accept it.
        if (!pending.isReplaced) {
          if (position !== undefined) curtain.setPosition(position, askedMs);
          this.say.toast(acceptedTexts[move]);
        }
        resolve();
      };
      const onError = (failure = makeErrObj()) => reject(failure);
      const command = curtainCommand(curtain, move, position);
      ds.withOptions({ quiet: true }).postTriggerCurtain(command, onResponse, onError);
    });
  }

  private async sendViaLan(
    curtain: LiveDevice,
    pending: PendingCommand,
    move: CurtainMove,
    position?: number,
  ) {
    const { wifi_local_name = '', apikey = '' } = await this.sender.findOnLan(curtain, pending);
    // An impossible position throws here, before `isSent` is set and before `requestViaLan` could
    // mark the curtain as offline on the LAN.
    const { code } = curtainMoves[toLanMove(move, position)];
    // Taken before the request, so that a report arriving meanwhile can be recognised as newer
    // than this position.
    const askedMs = performance.now();
    pending.isSent = true;
    await this.sender.requestViaLan(
      curtain,
      pending,
      this.localComm.sendCurtainSignal(
        wifi_local_name,
        'control',
        code,
        apikey,
        curtain.id,
        pending.lanLimitMs,
      ),
    );
    if (position !== undefined && !pending.isReplaced) curtain.setPosition(position, askedMs);
  }
}
