/*
 * Defines the calls to the cloud for notifications, support tickets, FAQs, surveys and error
 * reports. Reads pass a path, the two callbacks and their options to `get`; most writes come from
 * `postCall`, some with a function that takes from the body the ids that the write is about. Each
 * row returns its call, so that a table like this can be given to `withCalls`, whose methods send
 * what the row returns.
 */
import { schemas } from './answer-schemas';
import { FaqItem } from '../model/faq';
import { Err, Ok } from '../model/http-error';
import { ConversationEntry, Notification, Ticket } from '../model/support';
import { SurveyAnswer, SurveyForm } from '../model/survey';
import { get, postCall, readOnly, url, withoutLoader } from './calls';

export const supportCalls = {
  getAllNotifications: (
    offset: number,
    limit: number,
    ok: Ok<Notification[]>,
    err: Err,
    loader = true,
  ) =>
    get(url`notifications/get_all?offset=${offset}&limit=${limit}`, ok, err, {
      loader,
      schema: schemas.notifications,
    }),
  getUnseenNotifications: (ok: Ok<number>, err: Err) =>
    get('notifications/get_unseen_notif_count', ok, err, {
      ...withoutLoader,
      schema: schemas.number,
    }),
  // Goes through `get` although it changes data, so `isWrite` has to mark it as a write.
  getMarkAllNotificationsAsRead: (ok: Ok, err: Err) =>
    get('notifications/mark_all_as_read', ok, err, { isWrite: true }),
  postSetNotificationSeen: postCall<{ notifications: string[] }>(
    'notifications/change_notif_seen',
    {
      loader: false,
      quiet: true,
    },
  ),

  getAllTickets: (ok: Ok<Ticket[]>, err: Err) =>
    get('opsupport', ok, err, { schema: schemas.tickets }),
  // The record may be partial, so a caller must expect any field to be absent.
  getOneTicket: (id: string, ok: Ok<Partial<Ticket>>, err: Err) =>
    get(url`opsupport/ticket?id=${id}`, ok, err, { schema: schemas.ticket }),
  // Each element holds at most one entry, and `conversation_log` may be missing: skip such
  // elements when building the conversation.
  getTicketConversation: (
    ticket_id: string,
    ok: Ok<{ conversation_log?: ConversationEntry }[]>,
    err: Err,
  ) =>
    get(url`opsupport/conversation?ticket_id=${ticket_id}`, ok, err, {
      ...withoutLoader,
      schema: schemas.list,
    }),
  postCreateTicket: postCall<Omit<Ticket, '_id'>, { _id: string }>('opsupport/new'),
  postCommentInTicketConversation: postCall<{ ticket_id: string; message: string }>(
    'opsupport/comment',
    withoutLoader,
    ({ ticket_id }) => [`messages ${ticket_id}`],
  ),
  postSendTicketFeedback: postCall<{ ticket_no: string; rating: number; message: string }>(
    'opsupport/feedback',
    {},
    ({ ticket_no }) => [ticket_no],
  ),
  postSendFeedback: postCall<{
    /**
     * The three contact keys are required but may be undefined, so a caller can't forget one
     * unnoticed.
     */
    name: string | undefined;
    email: string | undefined;
    mobile: string | undefined;
    user_comment: string;
  }>('feedback/new'),

  getFaqCategories: (ok: Ok<string[]>, err: Err) =>
    get('faq/get_categories', ok, err, { schema: schemas.ids }),
  // A null, undefined or empty `group` adds no parameter. Limit 20, offset 40 and group "Lights"
  // give `faq/get_range?limit=20&offset=40&group=Lights`.
  getFaqs: (
    group: string | null | undefined,
    limit: number,
    offset: number,
    ok: Ok<{ faq: FaqItem[] }>,
    err: Err,
    loader = true,
  ) =>
    get(
      url`faq/get_range?limit=${limit}&offset=${offset}` + (group ? url`&group=${group}` : ''),
      ok,
      err,
      { loader, schema: schemas.questionsOfCategory },
    ),
  postSearchFaqs: postCall<{ search_string: string; limit: number; group?: string }, FaqItem[]>(
    'faq/search',
    { ...readOnly, schema: schemas.questions },
  ),

  getSurveyForms: (ok: Ok<{ surveys: SurveyForm[] }>, err: Err) =>
    get('surveyforms', ok, err, { schema: schemas.surveys }),
  // `ok` may receive null, so check for it before reading `_id`.
  checkSurveyForms: (survey_id: string, ok: Ok<{ _id?: string } | null>, err: Err) =>
    get(url`surveyanswer/search?survey_id=${survey_id}`, ok, err),
  postsubmitSurveyForm: postCall<SurveyAnswer>('surveyanswer/new'),
  postReportErr: postCall<object>('log/stack', { loader: false, quiet: true }),
};
