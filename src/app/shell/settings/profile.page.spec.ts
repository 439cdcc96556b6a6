/*
 * Follows a row key from a tab change event to the settings page, which is created only after the
 * event. The first check is which label flashes, the second that the flash ends, and the last
 * which pages were pushed. Time is faked, so the test does not really wait.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { EventsService } from '../../core/events.service';
import { NavService } from '../../core/pages/nav.service';
import { DataService } from '../../core/rest/data.service';
import { ProfilePage } from './profile.page';
import { TabsPage } from '../tabs.page';

describe('a row of the settings tab that another page points to', () => {
  const cases: [row: string, flashes: string[], opens: string[]][] = [
    ['rooms', ['ProfilePage.room'], []],
    ['devices', ['ProfilePage.device'], []],
    ['devices_auto', ['ProfilePage.device'], ['SboardListPage']],
    ['homes_auto', [], []],
  ];
  it.each(cases)('"%s" flashes %s and opens %s', async (row, flashes, opens) => {
    // Has to come before the page is created, so that its highlight timer is a fake one.
    vi.useFakeTimers();
    const push = vi.fn<(page: string) => Promise<boolean>>().mockResolvedValue(true);
    TestBed.configureTestingModule({
      providers: [
        provideRouter([{ path: '**', children: [] }]),
        {
          provide: NavService,
          useValue: {
            push,
            takeParams: () => undefined,
            isFromOtherTab: () => false,
            // The page opens a list by itself only while it is the one shown.
            isAt: () => true,
          },
        },
      ],
    });
    // Unanswered requests would mark the cloud as unreachable.
    vi.spyOn(TestBed.inject(DataService), 'send').mockReturnValue();
    TestBed.createComponent(TabsPage);
    // The settings tab has not been opened yet.
    TestBed.inject(EventsService).publish('change-tab', 4, row);
    const page = TestBed.createComponent(ProfilePage);
    page.detectChanges();
    const flashing = (page.nativeElement as HTMLElement).querySelectorAll('ui-row.pointed .label');
    expect([...flashing].map(({ textContent }) => textContent)).toEqual(flashes);
    // The highlight lasts 1200 ms, so this passes its end by 100 ms.
    await vi.advanceTimersByTimeAsync(1300);
    page.detectChanges();
    expect((page.nativeElement as HTMLElement).querySelector('.pointed')).toBeNull();
    expect(push.mock.calls.map(([name]) => name)).toEqual(opens);
    vi.useRealTimers();
  });
});
