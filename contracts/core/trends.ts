// Search terms worth building products for.

export interface TrendKeywordInput {
  keyword: string;
  category: string;
  /** Null for a score that was no number. */
  score: number | null;
  observation: string;
  sources: string[];
  tags: string[];
}

export interface TrendKeyword extends TrendKeywordInput {
  id: string;
  score: number;
  /** "已建商品" once a product has been made of it. */
  status: string;
}
