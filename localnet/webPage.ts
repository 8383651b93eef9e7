// Plain pages that the services show to people. Most of them share the wallet's origin, so a script in one of them
// could read the wallet's keys. Never load scripts from outside, and pass everything that's inserted through
// `escapeHtml`.
import { type Call, Reply } from "./service";

export const escapeHtml = (text = ""): string =>
  text.replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`);

const STYLE = `
  :root { color-scheme: light dark; }
  body { max-width: 34rem; margin: 2rem auto; padding: 0 1rem; font: 16px/1.5 system-ui; overflow-wrap: anywhere; }
  form, article, label { display: grid; grid-template-columns: minmax(0, 1fr); }
  form, article { gap: .75rem; margin: 1rem 0; padding: 1rem; border: 1px solid #8884; border-radius: 12px; }
  label { gap: .25rem; }
  input, select, button { font: inherit; min-height: 44px; padding: 0 .75rem; }
  strong.code { font: 600 1.5rem ui-monospace, monospace; letter-spacing: .15em; }
  small { opacity: .7; }`;

type Page = {
  title: string;
  body: string;
  /** In seconds. */
  reloadAfter?: number;
  status?: number;
};

export const webPage = ({ title, body, reloadAfter, status = 200 }: Page): Reply =>
  new Reply(
    status,
    `<!doctype html><html lang="en"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
${reloadAfter ? `<meta http-equiv="refresh" content="${reloadAfter}">` : ""}<title>${escapeHtml(title)}</title>
<style>${STYLE}</style><h1>${escapeHtml(title)}</h1>${body}</html>`,
    { "content-type": "text/html; charset=utf-8" },
  );

/** The fields of a form that was sent from such a page. */
export const parseForm = ({ raw }: Call): Record<string, string> =>
  Object.fromEntries(new URLSearchParams(raw.toString("utf8")));

export const seeOther = (path: string): Reply => new Reply(303, undefined, { location: path });
