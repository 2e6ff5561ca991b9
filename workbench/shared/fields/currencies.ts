/**
 * Currency choices for a `Select`, each code serving as its own label.
 */
export const CURRENCY_OPTIONS = ["USD", "CNY", "EUR", "GBP", "CAD", "MXN"].map((value) => ({ value, label: value }));
