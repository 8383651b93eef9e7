import { journey } from "./journey";

journey(
  "the app opens on its introduction, and only in one window",
  async ({ open, load, look }) => {
    const page = await open();
    await page.getByText("Quantum-Resistant Security & Privacy").waitFor();
    await look(page, "introduction");

    const second = await load();
    await second.getByRole("alert").waitFor();
    await look(second, "second-window");

    // The second window takes over by itself once the first is gone.
    await page.close();
    await second.getByTestId("splash").waitFor();
  },
);
