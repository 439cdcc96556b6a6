/*
 * Drives the help and feedback pages in a browser: searching the questions, showing an answer's
 * HTML, filling in a survey, rating a ticket and reporting a bug. A test signs in through the
 * platform fixture, uses the page by its visible labels and then compares what is displayed with
 * the requests or data that the platform has recorded. Faults posted to the platform replace, fail
 * or lose the answer for a path, so they have to be posted before the step that sends the request.
 * In the same way, expectLog has to announce a browser message before the step that causes it.
 */
import type { Page } from '@playwright/test';
import {
  answerDialog,
  button,
  choose,
  dialog,
  expect,
  holdAnswer,
  shown,
  test,
  title,
} from './app.ts';

/**
 * Matches the headings of the questions without their answers, so counts and texts compare one
 * entry per question.
 */
const questions = (page: Page) => shown(page).locator('summary');

test('a late answer to an older search is ignored', async ({ page, platform }) => {
  await platform.signIn(page);
  await page.goto(`${platform.url}/app/settings/FaqCategoriesPage`);
  await button(page, 'All Categories').click();
  await expect(title(page)).toHaveText('Frequently Asked Questions');
  await expect(questions(page)).toHaveCount(13);

  const search = shown(page).getByRole('searchbox');
  // Keeps back the answer to the first search until release is called, which lets the answer to
  // the second one overtake it. It has to be in place before the text is typed.
  const release = await holdAnswer(page, /faq\/search/);
  // The wait starts before the typing, as a request that has already left would be missed.
  // Awaiting it before the next fill ensures that the first text was really sent and not just
  // overwritten in the field.
  const asked = page.waitForRequest(/faq\/search/);
  await search.fill('remote');
  await asked;
  await search.fill('history');
  await expect(questions(page)).toHaveText(['Why did my routine not run?']);
  await release();
  await expect(questions(page)).toHaveText(['Why did my routine not run?']);

  await search.fill('nothing of the kind');
  await expect(shown(page)).toContainText('No results found :(');
  // The first question has no answer, and the list below is expected to contain just the second:
  // the page leaves out questions that nobody has answered.
  const body = [{ question: 'Unanswered' }, { question: 'Answered', answer: 'Yes' }];
  await platform.post('fault', { path: 'faq/search', status: 200, body });
  await search.fill('answers');
  await expect(questions(page)).toHaveText(['Answered']);
  // Spaces count as an empty search. The 13 questions of the start return, and the recorded
  // requests below contain no entry for this text.
  await search.fill('  ');
  await expect(questions(page)).toHaveCount(13);
  // Four texts give four requests in the order of typing, including the one whose answer arrived
  // too late and the one answered by the fault.
  const searched = await platform.sent('cloud', 'faq/search');
  expect(searched.map(({ body }) => body)).toEqual(
    ['remote', 'history', 'nothing of the kind', 'answers'].map((search_string) => ({
      search_string,
      limit: 12,
    })),
  );
});

test('an answer keeps its formatting and loses active content', async ({ page, platform }) => {
  // The browser logs blocked handlers while it parses the text.
  platform.expectLog(/inline event handler/);
  await platform.signIn(page);
  await page.goto(`${platform.url}/app/settings/FaqCategoriesPage`);
  // Mixes what has to survive (centred and bold text, a link) with what has to go: an event
  // handler, a script, a frame, a fixed position, and a background that would load a URL.
  const answer =
    '<p style="text-align: center; position: fixed">Press ' +
    '<b onclick="alert()" style="color: #000; background: url(/sim)">twice</b>' +
    '<script>alert()</script></p>' +
    '<iframe src="/sim"></iframe>' +
    '<a href="https://debrom.example/help">More</a>';
  // The name in braces is a placeholder. The page puts the name of the category there, so the
  // question is found below as 'Reset a Infrared Blaster, how?'.
  const faq = [{ question: 'Reset a {{WUBO_QIR}}, how?', answer }];
  // With status 200 the fault is no failure but a way to serve a prepared answer. It must be set
  // before the category is opened.
  await platform.post('fault', { path: 'faq/get_range', status: 200, body: { faq } });
  await button(page, 'Infrared Blaster').click();
  await expect(title(page)).toHaveText('Infrared Blaster FAQs');

  await questions(page).filter({ hasText: 'Reset a Infrared Blaster, how?' }).click();
  await expect(shown(page).locator('b')).toHaveText('twice');
  await expect(shown(page).locator('script, iframe, [onclick]')).toHaveCount(0);
  await expect(shown(page).locator('.answer p').first()).toHaveCSS('text-align', 'center');
  // Both properties come from one style attribute. The alignment is kept while the position is
  // back at its default, so styles are filtered property by property and not dropped as a whole.
  await expect(shown(page).locator('.answer p').first()).toHaveCSS('position', 'static');
  await expect(shown(page).locator('b')).toHaveCSS('background-image', 'none');
  // Black text would be unreadable on a dark screen.
  await expect(shown(page).locator('b')).toHaveCSS('color', /^oklch\(0\.65/);
  // The link is handed to the phone, which records it, and the page stays where it is. Polling is
  // needed because the click can return before the phone has received the link.
  await shown(page).getByRole('link', { name: 'More' }).click();
  await expect.poll(() => platform.sent('phone', 'link')).toHaveLength(1);
  await expect(title(page)).toHaveText('Infrared Blaster FAQs');
});

test('a survey is filled in, kept as a draft and sent once', async ({ page, platform }) => {
  await platform.signIn(page);
  await page.goto(`${platform.url}/app/settings/SurveyFormListPage`);
  const open = () => shown(page).getByRole('button', { name: 'Your first month' }).click();
  await open();
  // The order of the taps does not matter: Remotes is ticked first, yet the response sent below is
  // 'Switches, Remotes', with both ticks joined in one string.
  await shown(page).getByRole('checkbox', { name: 'Remotes' }).click();
  await shown(page).getByRole('checkbox', { name: 'Switches' }).click();
  await choose(page, 'Your Answer', 'More');
  await button(page, 'Submit').click();
  await expect(dialog(page)).toContainText('Please fill required questions');
  await answerDialog(page, 'Okay');
  await button(page, 'back').click();

  // Leaving the form must not lose the draft. The two ticks and 'More' are not entered again, but
  // they are part of the answers sent below.
  await open();
  await expect(shown(page).getByRole('checkbox', { name: 'Remotes' })).toBeChecked();
  await shown(page).getByRole('radio', { name: 'It is fine' }).click();
  await shown(page).getByRole('group', { name: 'Your city' }).getByRole('textbox').fill('Kochi');
  await button(page, 'Submit').click();
  await expect(page.locator('ion-toast')).toContainText('Thank you for submitting');
  const [sent] = await platform.sent('cloud', 'surveyanswer/new');
  expect(sent?.body).toEqual({
    survey_id: 'first-month',
    answers: [
      { question: 'How do you like it?', response: 'It is fine' },
      { question: 'What do you use?', response: 'Switches, Remotes' },
      { question: 'How many rooms?', response: 'More' },
      { question: 'Your city', response: 'Kochi' },
    ],
  });

  await expect(title(page)).toHaveText('Feedback Forms');
  // A survey that has been sent does not open again. The dialog appears over the list, so there is
  // no form from which to send a second time.
  await open();
  await expect(dialog(page)).toContainText('Sorry!');
  await expect(title(page)).toHaveText('Feedback Forms');
});

test('a survey or rating that another phone has sent meanwhile is not sent again', async ({
  page,
  platform,
}) => {
  await platform.signIn(page);
  await page.goto(`${platform.url}/app/settings/SurveyFormListPage`);
  await shown(page).getByRole('button', { name: 'Your first month' }).click();
  await shown(page).getByRole('radio', { name: 'It is fine' }).click();
  // Answers the survey without the page, after the form has been opened. The page therefore learns
  // of it from its own submission. An empty list of answers is enough for the survey to count as
  // given.
  await platform.ask('asha', 'surveyanswer/new', { survey_id: 'first-month', answers: [] });
  await button(page, 'Submit').click();
  await expect(dialog(page)).toContainText('you have already given feedback');
  await answerDialog(page, 'Okay');
  await expect(title(page)).toHaveText('Feedback Forms');

  await page.goto(`${platform.url}/app/settings/TicketsListPage`);
  await button(page, 'Provide Feedback').click();
  await button(page, '1 of 5 stars').click();
  // The page has chosen one star and the direct request gives five. The five found at the end show
  // that the later submission did not replace the earlier rating.
  const rating = { ticket_no: 'ticket-2', rating: 5, message: 'Great' };
  await platform.ask('asha', 'opsupport/feedback', rating);
  await button(page, 'Submit').click();
  await expect(dialog(page)).toContainText('you have already given feedback');
  // The form is closed although the dialog has not been answered yet.
  await expect(page.locator('page-ticket-feedback')).toHaveCount(0);
  expect((await platform.world()).tickets[1]).toMatchObject({ ratings: { rating: 5 } });
});

test('a report that fails to send is offered again', async ({ page, platform }) => {
  platform.expectLog(/500.*feedback\/new/);
  await platform.signIn(page);
  await page.goto(`${platform.url}/app/settings/FeedbackPage`);
  const submit = () => answerDialog(page, 'Submit');
  await button(page, 'Report a Bug/issue').click();
  // An empty report is stopped in the page. The requests counted further down are just the two
  // with a text.
  await submit();
  await expect(page.locator('ion-toast')).toContainText("Message can't be empty");

  // A fault without a count applies to one request, so the first attempt gets 500 and the second
  // one 200.
  await platform.post('fault', { path: 'feedback/new', status: 500 });
  await button(page, 'Report a Bug/issue').click();
  await dialog(page).getByRole('textbox').fill('Remote is not working');
  await submit();
  await answerDialog(page, 'Okay');
  await button(page, 'Your report was not sent. Send again').click();
  await expect(dialog(page).getByRole('textbox')).toHaveValue('Remote is not working');
  await submit();
  // The toast about the empty message may still be on the page, hence the last one is checked.
  await expect(page.locator('ion-toast').last()).toContainText('Thanks for your feedback');
  await expect(shown(page)).not.toContainText('Send again');
  const sent = await platform.sent('cloud', 'feedback/new');
  expect(
    sent.map(({ status, body }) => [status, (body as object)['user_comment' as never]]),
  ).toEqual([500, 200].map((status) => [status, 'Remote is not working']));

  // Here the answer is lost, so the page cannot know whether the report has arrived. It says 'may
  // not have arrived' instead of 'was not sent', and again keeps the text for the next attempt.
  platform.expectLog(/ERR_EMPTY_RESPONSE/);
  await platform.post('fault', { path: 'feedback/new', lost: true });
  await button(page, 'Report a Bug/issue').click();
  await dialog(page).getByRole('textbox').fill('Remote is deaf');
  await submit();
  await button(page, 'Your report may not have arrived. Send again').click();
  await expect(dialog(page).getByRole('textbox')).toHaveValue('Remote is deaf');
});
