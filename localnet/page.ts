import { Reply } from "./service";

const MARKS: Record<string, string> = {
  "&": "&amp;",
  "<": "&lt;",
  ">": "&gt;",
  '"': "&quot;",
  "'": "&#39;",
};

/**
 * Answers with a page: page`<h1>${name}</h1>`. A service's pages share the wallet's origin, and a script in one of
 * them could read its keys: all that is put into a page is escaped. Not for use within a script.
 */
export function page(texts: TemplateStringsArray, ...values: (string | number)[]): Reply {
  const escaped = values.map((value) => String(value).replace(/[&<>"']/g, (mark) => MARKS[mark]!));
  return new Reply(200, String.raw({ raw: texts }, ...escaped), {
    "content-type": "text/html; charset=utf-8",
  });
}
