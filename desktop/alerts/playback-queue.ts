import { isStillRunning, stillRunningError, stoppedError } from "./audio-error";

export interface Announcement {
  count: number;
  test: boolean;
}

/** Plays one announcement; `assertGoing` fails once it has been stopped. */
export type Play<T> = (announcement: Announcement, assertGoing: () => void) => Promise<T>;

interface Job<T> extends Announcement {
  result: Promise<T>;
  succeed(result: T): void;
  fail(error: unknown): void;
}

function createJob<T>(announcement: Announcement): Job<T> {
  const job = { ...announcement } as Job<T>;
  job.result = new Promise((resolve, reject) => {
    job.succeed = resolve;
    job.fail = reject;
  });
  return job;
}

/** One sound at a time. What arrives meanwhile becomes a single announcement of all new orders. */
export function createPlaybackQueue<T>(play: Play<T>) {
  let playing = false;
  /** A sound process would not go: another one would talk over it. */
  let blocked = false;
  let generation = 0;
  let pending: Job<T> | undefined;

  async function execute(job: Job<T>): Promise<void> {
    const started = generation;
    playing = true;
    try {
      job.succeed(
        await play(job, () => {
          if (generation !== started) throw stoppedError();
        }),
      );
    } catch (error) {
      blocked ||= isStillRunning(error);
      job.fail(error);
    }
    playing = false;
    const next = pending;
    pending = undefined;
    if (next && blocked) next.fail(stillRunningError());
    else if (next) void execute(next);
  }

  return {
    isPlaying: () => playing,
    async enqueue(announcement: Announcement): Promise<T> {
      if (blocked) throw stillRunningError();
      if (playing) {
        pending ??= createJob({ count: 0, test: false });
        pending.count += announcement.count;
        return pending.result;
      }
      const job = createJob<T>(announcement);
      void execute(job);
      return job.result;
    },
    stop(): void {
      generation += 1;
      pending?.fail(stoppedError());
      pending = undefined;
    },
  };
}
