/** Lets the user choose a picture; a phone opens its camera when it is told so. */
export function pickImageFile({ isCamera = false } = {}): Promise<File | undefined> {
  return new Promise((resolve) => {
    const input = document.createElement("input");
    input.type = "file";
    input.accept = "image/*";
    if (isCamera) input.setAttribute("capture", "environment");
    input.style.display = "none";
    const end = (file?: File) => {
      input.remove();
      resolve(file);
    };
    input.addEventListener("change", () => end(input.files?.[0]));
    input.addEventListener("cancel", () => end());
    // Some browsers open nothing for an input outside the page, others forget it while the user chooses.
    document.body.append(input);
    input.click();
  });
}
