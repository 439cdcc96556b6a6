import { randomUUID } from 'node:crypto';
import { Hono } from 'hono';
import { surveys } from '../tables/support.ts';
import type { User } from '../world.ts';
import { bodyOf, find, refuse } from './call.ts';
import type { Body, Call, Signed } from './call.ts';

/** Writes down what the application hands in; nothing else comes of it. */
export async function submit(c: Call) {
  const { world, platform, path } = c.var;
  // Errors are reported without a sign-in too.
  const user = (c.get('user') as User | undefined)?._id ?? '';
  const body = await bodyOf(c);
  const _id = randomUUID();
  world.submissions.push({ _id, user, path, at: platform.clock.now(), body });
  return c.json({ _id });
}

/** What a user handed in at paths that begin so, the latest first. */
export const submitted = ({ var: { world, user } }: Call, path: string): Body[] =>
  world.submissions
    .filter((one) => one.user === user._id && one.path.startsWith(path))
    .map(({ _id, body }) => ({ ...body, _id }))
    .reverse();

const answerTo = (c: Call, survey: unknown) =>
  submitted(c, 'surveyanswer/').find(({ survey_id }) => survey_id === survey);

/** Everything that is for people or statistics, and what nobody knows more of than its path. */
export const submissions = new Hono<Signed>()
  .post('/feedback/new', submit)
  .post('/requestchannel/new', submit)
  .post('/analytics/epg', submit)
  .post('/homes/wifi', submit)
  .post('/sboards/addswitch', submit)
  .get('/_remote_sub', (c) => c.json(submitted(c, '_remote_sub/')))
  .post('/_remote_sub/create', submit)
  .get('/_channel_sub', (c) => c.json(submitted(c, '_channel_sub/')))
  .post('/_channel_sub/create', submit)
  .post('/_channel_sub/edit', submit)
  .get('/surveyforms', (c) => c.json({ surveys }))
  .get('/surveyanswer/search', (c) => c.json(answerTo(c, c.req.query('survey_id')) ?? null))
  .post('/surveyanswer/new', async (c) => {
    const { survey_id } = await bodyOf(c, 'survey_id');
    find(surveys, survey_id, 'survey');
    if (answerTo(c, survey_id)) refuse(409, 'You have answered this already');
    return submit(c);
  });
