/*
 * Answers two lookups that take their ids as repeated query parameters and return an object keyed
 * by id. Products get their stored publication state joined with their failures, while publish
 * records get just the failure that failureOfRecord finds. Product entries leave without the
 * stored ids, since the key already tells whose they are.
 */
import type { PublishFailure, WorkflowDetail } from "../../../../contracts/core/products";
import type { Core, Family } from "../../core";
import { failureOfRecord } from "../../publishing/record-failure";
import { recordsOf, type StoredPublishFailure } from "../../records";

/** What the library and the publication records tell beside a product's status. */
export function workflowDetailsFamily(core: Core): Family {
  const { publicationStates, publishFailures } = recordsOf(core.store);

  function detailOf(productId: string, failures: StoredPublishFailure[]): WorkflowDetail {
    // A product with no stored state gets these defaults, which are not saved. The id is split off
    // in both cases.
    const { id: _id, ...state } = publicationStates.get(productId) ?? {
      id: productId,
      publication_pending: false,
      publication_manual_confirmed: false,
      successful_publish_modes: [],
    };
    return { failures: failures.filter((failure) => failure.product_id === productId).map(publicFailure), ...state };
  }

  return {
    routes: {
      // The page reads a missing product as "still loading", so every one that was asked for has an entry.
      "GET /api/workflow-details/products": ({ query }) => {
        // Read once per request, then filtered for each id by detailOf.
        const failures = publishFailures.all();
        return { items: Object.fromEntries(query.getAll("product_id").map((id) => [id, detailOf(id, failures)])) };
      },
      "GET /api/workflow-details/publish-records": ({ query }) => ({
        items: Object.fromEntries(
          query.getAll("record_id").flatMap((id) => {
            const failure = failureOfRecord(core, id);
            // An id without a failure yields no pair, so here, unlike for products, a missing key
            // means that nothing failed.
            return failure ? [[id, failure]] : [];
          }),
        ),
      }),
    },
  };
}

function publicFailure({ id: _id, product_id: _product, ...failure }: StoredPublishFailure): PublishFailure {
  return failure;
}
