import { initialize } from "../sign-in-forms";

document.addEventListener("DOMContentLoaded", () => {
  if (window.desktopSignIn) void initialize(document, window.desktopSignIn);
});
