/*
 * Gives access to the stored image connection, together with the values it starts from and the
 * model list that goes into them. The engine reads it each time an image begins, so a changed
 * setting counts for the next image.
 */
import type { GrsaiModel, ImageConnection } from "../../../contracts/core/redesign";
import { GRSAI_DOMESTIC_URL } from "../../../contracts/grsai-routes";
import type { Core } from "../core";

/**
 * Each default is one of its own model's listed options; a model without options has empty lists
 * and empty defaults, and a note instead.
 */
const MODELS: GrsaiModel[] = [
  {
    id: "nano-banana-pro", label: "Nano Banana Pro", image_sizes: ["1K", "2K", "4K"], qualities: ["auto", "low", "medium", "high"],
    aspect_ratios: ["auto", "1:1", "3:4", "4:3"], default_image_size: "1K", default_quality: "auto", default_aspect_ratio: "auto",
  },
  {
    id: "gpt-image", label: "GPT Image", image_sizes: [], qualities: [], aspect_ratios: [],
    default_image_size: "", default_quality: "", default_aspect_ratio: "", note: "尺寸与质量由服务商决定",
  },
];

/** The connection as it is stored, the key apart. */
export const imageConnectionOf = (core: Core) =>
  core.store.value<ImageConnection>("image-connection", {
    revision: 1, provider: "agnes", reference_understanding_enabled: false,
    agnes_image_model: "agnes-image-2.5-flash", agnes_vision_model: "agnes-3.0-flash",
    grsai_base_url: GRSAI_DOMESTIC_URL, grsai_image_model: "nano-banana-pro", grsai_vision_model: "", grsai_image_size: "1K",
    grsai_quality: "auto", grsai_aspect_ratio: "auto", grsai_timeout_seconds: 180,
    grsai_api_key_configured: false, grsai_key_unavailable: false, grsai_models: MODELS,
  });
