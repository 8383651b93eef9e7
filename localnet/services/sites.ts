// The project's websites that the wallet's settings link to. Like the real ones, they have a different origin than the
// wallet: they're served from the outside world's port.
import { type ServiceContext, Reply } from "../service";
import { webPage } from "../webPage";

const SITES = {
  foundation: "Norvane Foundation",
  telegram: "Telegram",
  x: "X",
  discord: "Discord",
  linktree: "Linktree",
};

export function sites({ route, outside, outsideOrigin }: ServiceContext) {
  for (const [name, title] of Object.entries(SITES)) {
    const path = `/net/sites/${name}`;
    // The same build of the wallet runs on any port, so its links can only point to its own origin. This redirects
    // them.
    route(`GET ${path}`, () => new Reply(302, undefined, { location: outsideOrigin() + path }));
    outside(`GET ${path}`, () =>
      webPage({
        title,
        body: `<p>This page stands in for the real website.</p>
<ul><li><a href="/net/main/explorer">Another page</a></li>
<li><a href="mailto:someone@norvane.example">An email address</a></li></ul>`,
      }),
    );
  }
}
