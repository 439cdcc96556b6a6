import { Hono } from 'hono';
import { questions } from '../tables/support.ts';
import type { Ticket } from '../world.ts';
import { bodyOf, page, refuse } from './call.ts';
import type { Call, Signed } from './call.ts';
import { store } from './store.ts';

const tickets = store('tickets', {
  id: '_id',
  needs: { title: 'string', ticket_type: 'string' },
  first: ({ var: { user, world } }) => ({
    user: user._id,
    ticket_number: 1001 + world.tickets.length,
    status: 'pending',
    conversation: [],
  }),
  show: ({ conversation: _conversation, ...ticket }) => ticket,
});

/** Adds a message to a ticket and announces it, as the support desk's system does for either side. */
function say(c: Call, ticket: Ticket, from: 'wubo' | 'customer', message: string) {
  const { platform } = c.var;
  ticket.conversation.push({ message, from, timestamp: platform.clock.now() });
  const news = { ev: 'COMMENT_ON_TICKET', ticket_id: ticket._id };
  platform.publish(`OP/${ticket.user}/notification`, JSON.stringify(news));
}

const minute = 60_000;

/** The support desk looks into a ticket soon after it hears of it, and has it resolved a day later. */
function attend(c: Call, ticket: Ticket) {
  const { platform } = c.var;
  const { clock } = platform;
  const tell = (type: string, notif_message: string) =>
    platform.notify(ticket.user, type, {
      superType: 'Support',
      notif_heading: String(ticket.title),
      notif_message,
      ticketId: ticket._id,
    });
  clock.runAt(clock.now() + minute, () => {
    ticket.status = 'in_process';
    say(c, ticket, 'wubo', 'Thank you, we are looking into it.');
    tell('SUPPORT', 'You have an answer');
  });
  clock.runAt(clock.now() + 24 * 60 * minute, () => {
    if (ticket.status === 'completed') return;
    ticket.status = 'completed';
    tell('TICKET_UPDATE_COMPLETED', 'Your complaint is resolved');
  });
}

export const opsupport = new Hono<Signed>()
  .get('/', tickets.list)
  .get('/ticket', (c) => {
    const id = c.req.query('id');
    // Someone who follows an old notification learns that there is no such ticket any more.
    if (!c.var.world.tickets.some(({ _id }) => _id === id)) return c.json({});
    return c.json(tickets.show(tickets.own(c, id), c));
  })
  .get('/conversation', (c) =>
    c.json(
      tickets
        .own(c, c.req.query('ticket_id'))
        .conversation.map((conversation_log) => ({ conversation_log })),
    ),
  )
  .post('/new', async (c) => {
    const answer = await tickets.create(c);
    attend(c, c.var.world.tickets.at(-1)!);
    return answer;
  })
  .post('/comment', async (c) => {
    const { ticket_id, message } = await bodyOf(c, 'ticket_id');
    const ticket = tickets.own(c, ticket_id);
    if (typeof message !== 'string' || !message) refuse(400, 'message is needed');
    say(c, ticket, 'customer', message);
    attend(c, ticket);
    return c.json({ status: 1 });
  })
  .post('/feedback', async (c) => {
    const { ticket_no, rating, message } = await bodyOf(c, 'ticket_no');
    const ticket = tickets.own(c, ticket_no);
    if (ticket.status !== 'completed') refuse(409, 'This ticket is not resolved yet');
    Object.assign(ticket, { ratings: { rating, message } });
    return c.json({ status: 1 });
  });

const questionsIn = (asked: unknown) => questions.filter(({ group }) => !asked || group === asked);

export const faq = new Hono<Signed>()
  .get('/get_categories', (c) => c.json([...new Set(questions.map(({ group }) => group))]))
  .get('/get_range', (c) => c.json({ faq: page(c, questionsIn(c.req.query('group'))) }))
  .post('/search', async (c) => {
    const { search_string, limit = 12, group } = await bodyOf(c, 'search_string');
    const words = search_string.trim().toLowerCase();
    const found = questionsIn(group).filter(({ question, answer }) =>
      `${question} ${answer}`.toLowerCase().includes(words),
    );
    return c.json(found.slice(0, Number(limit)));
  });
