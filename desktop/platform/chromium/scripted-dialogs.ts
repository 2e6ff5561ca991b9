import { appendFileSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import type { Dialogs } from "../types";

interface ScriptedAnswer {
  title: string;
  /** The label of a button, or the chosen path; null cancels. */
  answer: string | null;
}

/**
 * Answers dialogs from the files that a test puts into a folder, each once and in the order of their names.
 * A dialog without an answer stays open until one arrives. `asked.log` shows the test what was asked.
 */
export function createScriptedDialogs(folder: string): Dialogs {
  const next = async (title: string, content: object): Promise<string | null> => {
    appendFileSync(join(folder, "asked.log"), `${JSON.stringify({ title, ...content })}\n`);
    for (;;) {
      for (const name of readdirSync(folder).filter((entry) => entry.endsWith(".json")).sort()) {
        const file = join(folder, name);
        const scripted = JSON.parse(readFileSync(file, "utf8")) as ScriptedAnswer;
        if (scripted.title !== title) continue;
        rmSync(file);
        return scripted.answer;
      }
      await wait(50);
    }
  };
  const choosePath = async ({ title }: { title: string }): Promise<string | undefined> => (await next(title, {})) ?? undefined;
  return {
    async messageBox({ title, message, detail, buttons, cancelId }) {
      const answer = await next(title, { message, detail, buttons });
      if (answer === null) return cancelId;
      const index = buttons.indexOf(answer);
      if (index < 0) throw new Error(`The dialog "${title}" has no button "${answer}"`);
      return index;
    },
    errorBox: async (title, text) => void (await next(title, { message: text })),
    chooseFolder: choosePath,
    chooseFile: choosePath,
    chooseSavePath: choosePath,
  };
}
