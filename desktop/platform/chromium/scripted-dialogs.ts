import { appendFileSync, readFileSync, writeFileSync } from "node:fs";
import { setTimeout as wait } from "node:timers/promises";
import type { Dialogs } from "../types";

interface ScriptedAnswer {
  title: string;
  /** The label of a button, or the chosen path; null cancels. */
  answer: string | null;
}

/**
 * Answers dialogs from a file that a test writes, each entry once. A dialog without an answer stays open until
 * one arrives. Every dialog is noted in a second file, so that the test can see what was asked.
 */
export function createScriptedDialogs(file: string): Dialogs {
  const next = async (title: string, content: object): Promise<string | null> => {
    appendFileSync(`${file}.log`, `${JSON.stringify({ title, ...content })}\n`);
    for (;;) {
      const answers = JSON.parse(readFileSync(file, "utf8")) as ScriptedAnswer[];
      const index = answers.findIndex((entry) => entry.title === title);
      const [found] = index < 0 ? [] : answers.splice(index, 1);
      if (found) {
        writeFileSync(file, JSON.stringify(answers));
        return found.answer;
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
