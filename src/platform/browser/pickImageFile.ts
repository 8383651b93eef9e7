/** Lets the user choose an image. With `isCamera`, phones open the camera instead. */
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
    // Some browsers don't open the file picker for an input outside the page, and others drop the input while the user
    // is choosing.
    document.body.append(input);
    input.click();
  });
}
