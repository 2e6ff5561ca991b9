/*
 * Turns the sign-in, refresh, password change and logout calls into calls on the sessions,
 * checking each body field it reads for type and length first. Sign-in and refresh need no bearer,
 * as their bodies carry the proof. The other two act on the member or session found from the
 * bearer, and also admit a member who still has the initial password.
 */
import { refuse } from "./errors";
import type { Route } from "./routes";
import type { Member, Sessions, TokenPair } from "./sessions";

export function sessionRoutes(sessions: Sessions): Route[] {
  return [
    {
      method: "POST",
      path: "login",
      access: "open",
      handle({ body }) {
        // Required but not used further: a call without it is refused.
        text(body.pluginVersion, 128);
        const { member, tokens } = sessions.signIn(text(body.username, 128), text(body.password, 128), text(body.deviceName, 255));
        return { ...signedIn(member, tokens), mustChangePassword: member.mustChangePassword };
      },
    },
    {
      method: "POST",
      path: "refresh",
      access: "open",
      handle({ body }) {
        text(body.pluginVersion, 128);
        const { member, tokens } = sessions.refresh(text(body.refreshToken, 128));
        return signedIn(member, tokens);
      },
    },
    {
      method: "POST",
      path: "password/change",
      access: "unchanged-password",
      handle({ body, member }) {
        text(body.pluginVersion, 128);
        // The wider limit lets a new password of 129 to 4096 characters reach changePassword,
        // which answers INVALID_NEW_PASSWORD instead of INVALID_REQUEST.
        sessions.changePassword(member, text(body.currentPassword, 128), text(body.nextPassword, 4096));
        return { passwordChanged: true };
      },
    },
    {
      method: "POST",
      path: "logout",
      access: "unchanged-password",
      handle({ session }) {
        sessions.signOut(session);
        return {};
      },
    },
  ];
}

function signedIn(member: Member, tokens: TokenPair) {
  // Fields are picked one by one, so the password hash and salt of the member stay out of the
  // answer.
  const { username, dataId } = member;
  return { ...tokens, username, dataId, accountId: dataId, dataUsername: username };
}

function text(value: unknown, limit: number): string {
  // Spreading counts code points: an emoji with a length of 2 counts as one character.
  if (typeof value !== "string" || value === "" || [...value].length > limit) refuse("INVALID_REQUEST");
  return value;
}
