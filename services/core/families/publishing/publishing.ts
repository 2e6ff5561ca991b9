/*
 * Puts the publishing parts together into one family: it creates the services, hands them to the
 * routes that need them, and offers the sample data and the busy state to the Core.
 */
import type { Core, Family } from "../../core";
import { batchRoutes } from "../../publishing/batch-routes";
import { createBatches } from "../../publishing/batches";
import { createOpportunityPublisher } from "../../publishing/opportunity";
import { opportunityRoutes } from "../../publishing/opportunity-routes";
import { createPipeline } from "../../publishing/pipeline";
import { policyRoutes } from "../../publishing/policy-routes";
import { recordRoutes } from "../../publishing/record-routes";
import { snapshotRoutes } from "../../publishing/snapshot-routes";
import { sourceCategoryRoutes } from "../../publishing/source-category";
import { taskSummaryRoutes } from "../../publishing/task-summary";
import { variantSplitRoutes } from "../../publishing/variant-split";
import { createWorkload } from "../../publishing/workload";
import { seedBatches } from "../../samples/seed-batches";
import { seedPublications } from "../../samples/seed-publications";

/** Publications to SHEIN: batches, the drafts and opportunity tasks that they become, and the rules for them. */
export function publishingFamily(core: Core): Family {
  // The pipeline, the opportunity publisher and the batches receive this same object. Creating one
  // for each would leave them unaware of each other's load.
  const workload = createWorkload(core);
  const pipeline = createPipeline(core, workload);
  const opportunities = createOpportunityPublisher(core, workload);
  // Batches are given the opportunity publisher, so it has to exist before them.
  const batches = createBatches(core, opportunities, workload);
  return {
    seed() {
      seedPublications(core);
      seedBatches(core);
    },
    // The family counts as busy as long as one of the three still has work.
    busy: () => pipeline.busy() || opportunities.busy() || batches.busy(),
    routes: {
      ...batchRoutes(core, batches),
      ...recordRoutes(core, pipeline),
      ...opportunityRoutes(core, opportunities),
      ...variantSplitRoutes(core),
      ...taskSummaryRoutes(core),
      ...sourceCategoryRoutes(core),
      ...snapshotRoutes(core),
      ...policyRoutes(core),
    },
  };
}
