/*
 * Serves support tickets and frequently asked questions. Tickets use the general store for
 * listing, creating and checking ownership, and add a simulated support desk: a new ticket or
 * comment schedules a reply and a resolution on the platform's clock. Messages of both sides go
 * through addMessage, which stores and announces them. Questions come from a fixed table that is
 * only filtered.
 */
import { Hono } from 'hono';
import { faqEntries } from '../tables/support.ts';
import type { Ticket } from '../world.ts';
import { readBody, paginate, refuse } from './request-helpers.ts';
import type { SignedInContext, SignedInEnv } from './request-helpers.ts';
import { createStore } from './store.ts';

const tickets = createStore('tickets', {
  noun: 'ticket',
  idField: '_id',
  requiredFields: { title: 'string', ticket_type: 'string' },
  // The `user` field is what the store checks for ownership, as tickets have no home. These fields
  // are applied after the request's own, so a client cannot choose its status or number. With two
  // tickets present the next number is 1003.
  createFields: ({ var: { user, world } }) => ({
    user: user._id,
    ticket_number: 1001 + world.tickets.length,
    status: 'pending',
    conversation: [],
  }),
  // The conversation has its own route, so lists stay short.
  serialize: ({ conversation: _conversation, ...ticket }) => ticket,
});

/** Adds a message to a ticket and announces it over MQTT. */
function addMessage(
  c: SignedInContext,
  ticket: Ticket,
  from: 'wubo' | 'customer',
  message: string,
) {
  const { platform } = c.var;
  ticket.conversation.push({ message, from, timestamp: platform.clock.now() });
  // The event carries only the ticket's id; the receiver has to fetch the text.
  const event = { ev: 'COMMENT_ON_TICKET', ticket_id: ticket._id };
  platform.publish(`OP/${ticket.user}/notification`, JSON.stringify(event));
}

const minuteMs = 60_000;

/** Simulates the support desk: a reply after a minute, the ticket is resolved after a day. */
function scheduleReply(c: SignedInContext, ticket: Ticket) {
  const { platform } = c.var;
  const { clock } = platform;
  const notify = (type: string, notif_message: string) =>
    platform.notify(ticket.user, type, {
      superType: 'Support',
      notif_heading: String(ticket.title),
      notif_message,
      ticketId: ticket._id,
    });
  clock.runAt(clock.now() + minuteMs, () => {
    ticket.status = 'in_process';
    addMessage(c, ticket, 'wubo', 'Thank you, we are looking into it.');
    notify('SUPPORT', 'You have an answer');
  });
  clock.runAt(clock.now() + 24 * 60 * minuteMs, () => {
    // Each comment schedules another resolution. With a ticket made at 0:00 and a comment at
    // 10:00, the timers end after 24 and 34 hours; the second finds the ticket completed and sends
    // no second notice.
    if (ticket.status === 'completed') return;
    ticket.status = 'completed';
    notify('TICKET_UPDATE_COMPLETED', 'Your complaint is resolved');
  });
}

export const ticketRoutes = new Hono<SignedInEnv>()
  .get('/', tickets.list)
  .get('/ticket', (c) => {
    const id = c.req.query('id');
    // An old notification may refer to a deleted ticket.
    if (!c.var.world.tickets.some(({ _id }) => _id === id)) return c.json({});
    return c.json(tickets.serialize(tickets.requireOwn(c, id), c));
  })
  .get('/conversation', (c) =>
    c.json(
      tickets
        .requireOwn(c, c.req.query('ticket_id'))
        .conversation.map((conversation_log) => ({ conversation_log })),
    ),
  )
  .post('/new', async (c) => {
    const answer = await tickets.create(c);
    // `create` returns only the response, but it appends the record, so the new ticket is the last
    // one.
    scheduleReply(c, c.var.world.tickets.at(-1)!);
    return answer;
  })
  .post('/comment', async (c) => {
    const { ticket_id, message } = await readBody(c, 'ticket_id');
    const ticket = tickets.requireOwn(c, ticket_id);
    if (typeof message !== 'string' || !message) refuse(400, 'message is needed');
    addMessage(c, ticket, 'customer', message);
    // A comment on a completed ticket reopens it: the reply sets `in_process` a minute later, and
    // a day after the comment it is completed again.
    scheduleReply(c, ticket);
    return c.json({ status: 1 });
  })
  .post('/feedback', async (c) => {
    const { ticket_no, rating, message } = await readBody(c, 'ticket_no');
    // Despite its name, `ticket_no` is used as the record's id, not as `ticket_number`.
    const ticket = tickets.requireOwn(c, ticket_no);
    if (ticket.status !== 'completed') refuse(409, 'This ticket is not resolved yet');
    // A second rating replaces the first.
    Object.assign(ticket, { ratings: { rating, message } });
    return c.json({ status: 1 });
  });

const findQuestions = (category: unknown) =>
  faqEntries.filter(({ group }) => !category || group === category);

export const faqRoutes = new Hono<SignedInEnv>()
  .get('/get_categories', (c) => c.json([...new Set(faqEntries.map(({ group }) => group))]))
  .get('/get_range', (c) => c.json({ faq: paginate(c, findQuestions(c.req.query('group'))) }))
  .post('/search', async (c) => {
    const { search_string, limit = 12, group } = await readBody(c, 'search_string');
    // The text is matched as one phrase, not word by word. Only spaces match every entry.
    const words = search_string.trim().toLowerCase();
    const found = findQuestions(group).filter(({ question, answer }) =>
      `${question} ${answer}`.toLowerCase().includes(words),
    );
    return c.json(found.slice(0, Number(limit)));
  });
