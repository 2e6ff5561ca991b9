import { createRoot } from "react-dom/client";
import { StartupGate } from "./startup-gate";
import "./styles/tokens.css";
import "./styles/startup.css";

async function start() {
  if (import.meta.env.DEV) (await import("./dev/fake-bridge")).installFakeBridge();
  createRoot(document.getElementById("root")!).render(<StartupGate />);
  // After the start-up screen, which shows before anything else is loaded.
  const layers = import("./page-layers");
  // Loads while the local service starts; the start-up gate shows it, or tells that it is missing.
  import("./app").catch(() => undefined);
  (await layers).startPageLayers();
}

void start();
