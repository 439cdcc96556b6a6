/*
 * Keeps what the application sends in one list, `world.submissions`, and reads some of it back.
 * Each entry holds the body with its user, path and time, and the start of the path is what tells
 * one kind of entry from another. The survey routes use both directions: they look for an earlier
 * answer before they store a new one.
 */
import { randomUUID } from 'node:crypto';
import { Hono } from 'hono';
import { surveys } from '../tables/support.ts';
import type { User } from '../world.ts';
import { readBody, findRecord, refuse } from './request-helpers.ts';
import type { Body, SignedInContext, SignedInEnv } from './request-helpers.ts';

/** Stores a submission without processing it. */
export async function saveSubmission(c: SignedInContext) {
  const { world, platform, path } = c.var;
  // Errors are also reported without a sign-in.
  const user = (c.get('user') as User | undefined)?._id ?? '';
  const body = await readBody(c);
  const _id = randomUUID();
  world.submissions.push({ _id, user, path, at: platform.clock.now(), body });
  return c.json({ _id });
}

/** The user's submissions whose path starts with `path`, newest first. */
export const findSubmissions = ({ var: { world, user } }: SignedInContext, path: string): Body[] =>
  world.submissions
    .filter((one) => one.user === user._id && one.path.startsWith(path))
    .map(({ _id, body }) => ({ ...body, _id }))
    .reverse();

/**
 * The list is newest first, so `find` gives the latest answer to the survey.
 */
const findSurveyAnswer = (c: SignedInContext, survey: unknown) =>
  findSubmissions(c, 'surveyanswer/').find(({ survey_id }) => survey_id === survey);

/** Feedback, analytics and other data that the application only sends. */
export const submissionRoutes = new Hono<SignedInEnv>()
  .post('/feedback/new', saveSubmission)
  .post('/requestchannel/new', saveSubmission)
  .post('/analytics/epg', saveSubmission)
  .post('/homes/wifi', saveSubmission)
  .post('/sboards/addswitch', saveSubmission)
  .get('/_remote_sub', (c) => c.json(findSubmissions(c, '_remote_sub/')))
  .post('/_remote_sub/create', saveSubmission)
  .get('/_channel_sub', (c) => c.json(findSubmissions(c, '_channel_sub/')))
  .post('/_channel_sub/create', saveSubmission)
  .post('/_channel_sub/edit', saveSubmission)
  .get('/surveyforms', (c) => c.json({ surveys }))
  .get('/surveyanswer/search', (c) => c.json(findSurveyAnswer(c, c.req.query('survey_id')) ?? null))
  .post('/surveyanswer/new', async (c) => {
    // saveSubmission reads the body again, so readBody has to work more than once on a request.
    const { survey_id } = await readBody(c, 'survey_id');
    // Called only for its check that the survey exists; the result is not needed.
    findRecord(surveys, survey_id, 'survey');
    // This must come before saving, or the new answer would be found as an earlier one.
    if (findSurveyAnswer(c, survey_id)) refuse(409, 'You have answered this already');
    return saveSubmission(c);
  });
