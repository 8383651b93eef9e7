// The maker's pages that the settings lead to. They stand on the outside world's port, as the real ones would.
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
    // One build of the wallet serves any port, so its settings can only name addresses of its own origin.
    route(`GET ${path}`, () => new Reply(302, undefined, { location: outsideOrigin() + path }));
    outside(`GET ${path}`, () =>
      webPage({
        title,
        body: `<p>This page of the local network stands for the real one.</p>
<ul><li><a href="/net/main/explorer">A page beside it</a></li>
<li><a href="mailto:somebody@norvane.example">A mail address</a></li></ul>`,
      }),
    );
  }
}
