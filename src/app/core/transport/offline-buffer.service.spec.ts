/*
 * Checks that buffered switch actions are uploaded in order, once, and only for the user they
 * belong to. The store is a map of JSON strings whose reads and writes each wait for a timer, so
 * overlapping calls would interleave if the buffer did not queue them. Tests assign `user` to sign
 * somebody else in and read `posts`, which holds the keys of each accepted upload.
 */
import { TestBed } from '@angular/core/testing';
import { Sound } from '../../platform/sound/sound';
import { SwitchCommand } from '../model/command';
import { LocalService } from '../storage/local.service';
import { EncryptedRows } from '../storage/encrypted-rows';
import { JsonCell } from '../storage/sql.service';
import { HttpLocalService } from './http-local.service';
import { LocalCommService } from './local-comm.service';
import { OfflineBuffer } from './offline-buffer.service';

const action = (key: number) => ({ device: 'lamp', key }) as SwitchCommand;
const keys = (actions: SwitchCommand[]) => actions.map(({ key }) => key);

describe('OfflineBuffer', () => {
  let buffer: OfflineBuffer;
  let user: string;
  let posts: number[][];
  const rows = new Map<string, string>();
  /** An upload that succeeds after `meanwhile` has completed. */
  const acceptAfter =
    (meanwhile: () => Promise<unknown> = () => Promise.resolve()) =>
    ({ actions }: { actions: SwitchCommand[] }, ok: (answer: unknown) => void) => {
      posts.push(keys(actions));
      // `send` waits for `ok`, so whatever `meanwhile` appends is in the row before the uploaded
      // actions are cut off.
      void meanwhile().then(ok);
    };

  beforeEach(() => {
    rows.clear();
    posts = [];
    user = 'anna';
    const tick = () => new Promise((done) => setTimeout(done));
    const sealed = {
      readJson: async ({ id }: JsonCell) => {
        await tick();
        // A user without a row yields undefined, which the buffer treats as an empty list.
        return rows.has(id) ? (JSON.parse(rows.get(id)!) as unknown) : undefined;
      },
      replaceJson: async ({ id }: JsonCell, content: unknown) => {
        await tick();
        rows.set(id, JSON.stringify(content));
      },
    };
    TestBed.configureTestingModule({
      providers: [
        { provide: EncryptedRows, useValue: sealed },
        { provide: LocalService, useValue: { getUser: () => ({ _id: user }) } },
        { provide: HttpLocalService, useValue: {} },
        { provide: Sound, useValue: {} },
      ],
    });
    buffer = TestBed.inject(OfflineBuffer);
  });

  it('keeps the order and uploads each action once, also with concurrent calls', async () => {
    await Promise.all([1, 2, 3].map((key) => buffer.append(action(key))));
    // Action 4 arrives during the upload of [1, 2, 3], so the row holds four actions when
    // `slice(3)` runs and [4] remains for the second call.
    const first = buffer.upload(acceptAfter(() => buffer.append(action(4))));
    await Promise.all([first, buffer.upload(acceptAfter())]);
    expect(posts).toHaveLength(2);
    // The row is empty by now, so `post` is not called and the count stays at two.
    await buffer.upload(acceptAfter());
    expect(posts).toEqual([[1, 2, 3], [4]]);
  });

  it('keeps the actions after a failed upload', async () => {
    await buffer.append(action(1));
    // The failure rejects before the row is updated, so action 1 stays stored. The next upload
    // also shows that a failed one does not block the queue.
    const refusal = buffer.upload((_body, _ok, err) => err({ status: 0 }));
    await expect(refusal).rejects.toEqual({ status: 0 });
    await buffer.upload(acceptAfter());
    expect(posts).toEqual([[1]]);
  });

  it('never uploads the actions of another user', async () => {
    await buffer.append(action(1));
    user = 'ben';
    await buffer.upload(acceptAfter());
    await buffer.append(action(2));
    await buffer.upload(acceptAfter());
    user = 'anna';
    await buffer.upload(acceptAfter());
    expect(posts).toEqual([[2], [1]]);

    await buffer.append(action(3));
    const upload = buffer.upload(acceptAfter());
    // The user changes before the delayed read has finished. Had `send` started for anna, its
    // second look at the user stops it before `post`.
    user = 'ben';
    await upload;
    // The explicit user puts the action into anna's row although ben is signed in, so ben's next
    // upload finds nothing.
    await buffer.append(action(4), 'anna');
    await buffer.upload(acceptAfter());
    expect(posts).toHaveLength(2);
  });

  it('stores up to 121 actions and reports the first one that does not fit', async () => {
    vi.spyOn(console, 'error').mockReturnValue(undefined);
    const comm = TestBed.inject(LocalCommService);
    const ends: string[] = [];
    // Keys 0 to 121 make 122 actions: 121 fit, and the last one meets a full list.
    for (let key = 0; key < 122; key++) {
      await comm.triggerSwitch(
        action(key),
        () => ends.push('ok'),
        () => ends.push('dropped'),
      );
    }
    await buffer.upload(acceptAfter());
    expect(posts[0]).toHaveLength(121);
    expect(ends.indexOf('dropped')).toBe(121);
  });
});
