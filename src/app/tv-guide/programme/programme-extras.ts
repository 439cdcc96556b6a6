/*
 * Derives streaming buttons, cast, trailers and links from a single programme input, and leaves
 * out each section that has nothing to show. The derived values are computed signals, so a new
 * programme updates them together. Clicks end in the help service: streams and videos call it from
 * the template, while each link carries its own `open` function.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import {
  bookOutline,
  filmOutline,
  personOutline,
  play,
  playCircleOutline,
  searchOutline,
  videocamOutline,
} from 'ionicons/icons';
import { HelpService } from '../../core/utils/help.service';
import { getVideoPicture, isStreamingApp, streamingApps } from '../../core/utils/links';
import { Programme } from '../../core/model/guide';
import { FallbackImage } from '../set-top-box/fallback-image';
import { titleOf } from './posters';
import { ProgrammeStrip } from './programme-strip';
import { parseSources } from './programme-sources';

/** Streaming services, cast, summary, trailers and links of a programme. */
@Component({
  selector: 'guide-programme-extras',
  imports: [IonIcon, FallbackImage, ProgrammeStrip, TranslatePipe],
  template: `
    @let program = programme();
    @if (sources().streams.length) {
      <h3 class="section-heading">{{ 'ProgramDetailsPage.stream' | translate }}</h3>
      <guide-strip class="streams">
        @for (stream of sources().streams; track $index) {
          <button
            type="button"
            [disabled]="!isKnown(stream.provider)"
            (click)="help.goToStreamingApps(stream.provider, stream.source)"
          >
            {{ nameOf(stream.provider) }}
          </button>
        }
      </guide-strip>
    }
    @if (cast().length) {
      <h3 class="section-heading">{{ 'ProgramDetailsPage.cast' | translate }}</h3>
      <guide-strip class="cast" role="list">
        @for (person of cast(); track $index) {
          <div role="listitem">
            <guide-fallback-image [url]="person.face" [fallbackIcon]="personOutline" />
            {{ person.name }}
          </div>
        }
      </guide-strip>
    }
    @if (program.tagline) {
      <h3 class="section-heading">{{ 'ProgramDetailsPage.tagline' | translate }}</h3>
      <p dir="auto">{{ program.tagline }}</p>
    }
    @if (program.summary) {
      <h3 class="section-heading">{{ 'ProgramDetailsPage.overview' | translate }}</h3>
      <p dir="auto">{{ program.summary }}</p>
    }
    @if (sources().videos.length) {
      <h3 class="section-heading">{{ 'ProgramDetailsPage.trailers' | translate }}</h3>
      <guide-strip class="videos">
        @for (video of sources().videos; track $index) {
          <button
            type="button"
            [attr.aria-label]="'ProgramDetailsPage.video' | translate: { number: $index + 1 }"
            (click)="help.goToYouTube(video.id)"
          >
            <guide-fallback-image
              [url]="getVideoPicture(video.id)"
              [fallbackIcon]="videocamOutline"
            />
            <ion-icon aria-hidden="true" [icon]="play" />
          </button>
        }
      </guide-strip>
    }
    @if (title()) {
      <h3 class="section-heading">{{ 'ProgramDetailsPage.moreInfo' | translate }}</h3>
      <div class="links">
        @for (link of links(); track link.label) {
          <button type="button" [attr.aria-label]="link.label | translate" (click)="link.open()">
            <ion-icon aria-hidden="true" [icon]="link.icon" />
          </button>
        }
      </div>
    }
  `,
  styles: `
    :host {
      display: block;
      overflow-wrap: anywhere;
    }
    p {
      margin: 0;
      white-space: pre-line;
    }
    button {
      padding: 0;
      background: var(--surface-key);
      color: var(--text);
      font: var(--type-tiny);

      &:active {
        background: var(--surface-pressed);
      }
      &:disabled {
        color: var(--text-disabled);
      }
    }
    .streams {
      grid-auto-columns: 66px;

      button {
        height: 66px;
        border-radius: 16px;
        font-weight: 700;
      }
    }
    .cast {
      grid-auto-columns: 118px;
      font: var(--type-small);
      text-align: center;

      guide-fallback-image {
        height: 139px;
        margin-bottom: var(--space-2);
      }
    }
    .videos {
      grid-auto-columns: 208px;

      button {
        position: relative;
        display: grid;
        place-items: center;
        border-radius: 16px;
      }
      guide-fallback-image {
        width: 100%;
        aspect-ratio: 16 / 9;
      }
      ion-icon {
        position: absolute;
        padding: 12px;
        border-radius: 50%;
        background: var(--body-bg);
        font-size: 20px;
      }
    }
    .links {
      display: flex;
      gap: var(--space-2);

      button {
        display: grid;
        place-items: center;
        width: 52px;
        height: 52px;
        border-radius: 50%;
        font-size: 24px;
      }
    }
  `,
})
export class ProgrammeExtras {
  readonly programme = input.required<Programme>();
  /**
   * The template calls this directly, so it can't be private.
   */
  protected readonly help = inject(HelpService);
  /**
   * This function and the icons below are members because the template can't reach imports.
   */
  protected readonly getVideoPicture = getVideoPicture;
  protected readonly personOutline = personOutline;
  protected readonly play = play;
  protected readonly videocamOutline = videocamOutline;

  /**
   * An empty title hides the whole section of links, since its two searches would have nothing to
   * look for.
   */
  protected readonly title = computed(() => titleOf(this.programme()));
  /**
   * Parsed once per programme, although the template reads it several times: `streams` fill the
   * first section and `videos` the trailers. Both are lists even if the programme has no sources,
   * so their lengths can be read without a check.
   */
  protected readonly sources = computed(() => parseSources(this.programme()));
  /**
   * Keeps the entries whose role is exactly 'cast'; a 'Director' entry, for example, is left out
   * here. A programme without a cast gives an empty list, which hides the section.
   */
  protected readonly cast = computed(() =>
    (this.programme().cast ?? [])
      .filter(({ role }) => role === 'cast')
      .map(({ realname: name, people }) => {
        // A person without `people` gets no picture address, and the template's fallback icon is
        // passed along for that case. The smallest picture comes first. `||` also skips empty
        // strings, which `??` would keep: with '' as the small and 'm.jpg' as the medium picture,
        // the result is 'm.jpg'.
        const { postersmall, postermedium, posterlarge } = people ?? {};
        return { name, face: postersmall || postermedium || posterlarge };
      }),
  );
  /**
   * The two searches are in the list for any programme, while the film and article links need
   * their ids. Without them the spread adds an empty array, so no button appears that would lead
   * nowhere.
   */
  protected readonly links = computed(() => {
    // Read into constants so that the check for a missing id also holds inside the `open`
    // functions, which run later. They act on the programme for which the list was made.
    const { imdbid, wikiname } = this.programme();
    const title = this.title();
    // Builds a translation key, such as 'ProgramDetailsPage.films' from 'films'. The template also
    // tracks the links by this key, so each link needs a different one.
    const label = (name: string) => `ProgramDetailsPage.${name}`;
    return [
      {
        label: label('searchWeb'),
        icon: searchOutline,
        open: () => this.help.goToGoogleSearch(title),
      },
      {
        label: label('searchVideos'),
        icon: playCircleOutline,
        open: () => this.help.goToYoutubeSearch(title),
      },
      ...(imdbid
        ? [{ label: label('films'), icon: filmOutline, open: () => this.help.goToImdbPage(imdbid) }]
        : []),
      ...(wikiname
        ? [
            {
              label: label('article'),
              icon: bookOutline,
              open: () => this.help.goToWikiPage(wikiname),
            },
          ]
        : []),
    ];
  });

  /**
   * Disables the button of a provider that isn't in the list of streaming apps, so its click
   * handler can't run.
   */
  protected readonly isKnown = isStreamingApp;
  /**
   * The check comes first because a provider outside the list has no entry to read a name from.
   * Such a provider is shown by the text from its source, on a disabled button.
   */
  protected nameOf = (provider: string) =>
    isStreamingApp(provider) ? streamingApps[provider].name : provider;
}
