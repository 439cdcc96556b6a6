/*
 * Checks the race between a reminder set by the user and a list of reminders that was requested
 * earlier. The stubbed service only collects callbacks, so the test decides when each request is
 * answered and with what.
 */
import { TestBed } from '@angular/core/testing';
import { IonContent } from '@ionic/angular/ion-content';
import { Programme } from '../../core/model/guide';
import { Ok } from '../../core/model/http-error';
import { DataService } from '../../core/rest/data.service';
import { ActiveCard } from '../box/active-card';
import { GuideBox } from '../box/guide-box';
import { GuideFilters } from './guide-filters';
import { GuideState } from './guide-state';
import { LaterTab } from './later-tab';

const airing = (_id: string) => ({ _id }) as Programme;

it('keeps a reminder that was set while the list of them was still on its way', () => {
  // Holds the success callback of each request in order, so answers[0] belongs to the first
  // request and answers[1] to the one that must follow it.
  const answers: Ok<{ _id: string; upid?: Programme }[]>[] = [];
  const box = new GuideBox({});
  TestBed.configureTestingModule({
    providers: [
      ActiveCard,
      GuideFilters,
      {
        provide: DataService,
        useValue: { getReminders: (_: string, ok: (typeof answers)[0]) => answers.push(ok) },
      },
      { provide: GuideState, useValue: { box } },
      { provide: IonContent, useValue: { scrollToTop: () => undefined } },
    ],
  });
  // Without template and imports no rows are created, so the providers above are enough.
  TestBed.overrideComponent(LaterTab, { set: { imports: [], template: '' } });
  const tab = TestBed.createComponent(LaterTab).componentInstance;
  const shown = () => box.reminders().map(({ _id }) => _id);

  tab.enter();
  box.reminders.set([airing('new')]);
  // This answer does not know 'new' yet, so taking it over would lose the reminder just set.
  answers[0]!([{ _id: '1', upid: airing('old') }]);
  expect(shown()).toEqual(['new']);
  // The cloud is asked again; what has no airing any more is left out.
  answers[1]!([{ _id: '1', upid: airing('old') }, { _id: '2', upid: airing('new') }, { _id: '3' }]);
  expect(shown()).toEqual(['old', 'new']);
});
