import { createRoot } from "react-dom/client";
import { StartupGate } from "./startup-gate";
import "./styles/tokens.css";
import "./styles/startup.css";
import "./styles/plain-button.css";

async function start() {
  createRoot(document.getElementById("root")!).render(<StartupGate />);
  // After the start-up screen, which shows before anything else is loaded.
  (await import("./page-layers")).startPageLayers();
}

void start();
