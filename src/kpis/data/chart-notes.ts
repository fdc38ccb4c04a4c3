/** Notes for charts whose figures would be misleading otherwise, since something that they count is gone. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { LogService } from '@core/services/log.service';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { oneOf } from '@models/filters';
import { firstValueFrom } from 'rxjs';
import type { ChartDefinition } from '../kpi-type';
import type { Chosen } from '../types/answers/asked';

/**
 * The shape that the projection in `missingOf` returns, not the complete record. `names` comes
 * from items within slides, so it is a list of lists.
 */
interface Source {
  _id: string;
  title?: string;
  archived?: boolean;
  /** The names of all questions. */
  names?: unknown[];
  scores?: (string | undefined)[];
}

/**
 * Fields of the form that hold chosen questions, either one choice or a list of them.
 */
const QUESTIONS = ['missionfields', 'xfield', 'yfield', 'duedatefield'];

@Injectable({ providedIn: 'root' })
export class ChartNotes {
  private readonly broker = inject(BrokerService);
  private readonly log = inject(LogService);

  /** A note if a chosen campaign, question, score or dataset was deleted, or if a campaign was paused. */
  async aboutSources({ kpiFormValues: values = {} }: ChartDefinition): Promise<string | undefined> {
    // `flatMap` accepts both shapes, and the empty list for a missing field disappears.
    const questions = QUESTIONS.flatMap((name) => (values[name] ?? []) as Chosen);
    const scores = (values['missionscores'] ?? {}) as Chosen;
    // The order decides which note appears, as only the first problem is reported. Campaigns are
    // wrapped to look like the other choices. Without fields or scores, they are only tested for
    // being deleted or paused.
    const ofCampaigns = [
      ...questions,
      scores,
      ...(values.campaigns ?? []).map((campaign) => ({ selectedDescription: campaign })),
    ];
    const ofDataset = (values['datasetfields'] ?? {}) as Chosen;
    try {
      // Datasets are only queried if nothing is wrong with the campaigns.
      return (await this.missingOf('missiondescriptions', ofCampaigns)) ?? (await this.missingOf('custommodels', [ofDataset]));
    } catch (error) {
      // A failed query must not keep the chart from being shown, so it only costs the note.
      this.log.error('Nobody knows whether what a chart counts is still there.', error);
      return undefined;
    }
  }

  private async missingOf(collectionName: string, all: readonly Chosen[]): Promise<string | undefined> {
    // Choices without an id, such as the empty objects for missing fields, are dropped. If none
    // remain, no query is sent.
    const chosen = all.flatMap((one) => (one.selectedDescription?._id ? { ...one, source: one.selectedDescription } : []));
    if (!chosen.length) return undefined;
    const found = await firstValueFrom(
      this.broker.aggregateQuery<Source>({
        collectionName,
        filters: [[oneOf('_id', [...new Set(chosen.map(({ source }) => source._id))])]],
        aggregateOptions: [{ $project: { title: 1, archived: 1, names: '$slides.items.name', scores: '$scoring.title' } }],
      }),
    );
    // Several choices may share a source, which was only asked for once.
    const byId = new Map(found.map((source) => [source._id, source]));
    for (const { source, fields, scores } of chosen) {
      const known = byId.get(source._id);
      // The record is gone, so the title has to come from the copy in the form. The notes below
      // can use the current title.
      if (!known) return about('CHARTSOURCEGONE', source.title);
      if (known.archived) return about('CHARTCAMPAIGNPAUSED', known.title);
      // Two slides with the questions a, b and c arrive as `[[a, b], [c]]` and become one set.
      const names = new Set((known.names ?? []).flat(Infinity));
      // A question may be deleted, or the dashboard's filter may have chosen another campaign.
      const gone = [fields ?? []].flat().find(({ name }) => !names.has(name) && !names.has(name.replace(/\.value$/, '')));
      if (gone) return about('CHARTQUESTIONGONE', gone.title ?? gone.name, known.title);
      // Scores are compared by title. If the source has no scores at all, any chosen one counts as
      // gone.
      const score = [scores ?? []].flat().find((one) => one && !known.scores?.includes(one.title));
      if (score) return about('CHARTQUESTIONGONE', score.title, known.title);
    }
    return undefined;
  }
}

/**
 * Titles are stored texts, so they are translated before they are put into the note. A missing one
 * becomes an empty text.
 */
const about = (key: string, title = '', source = ''): string =>
  translateKey(key, { title: translateStoredText(title), source: translateStoredText(source) });
