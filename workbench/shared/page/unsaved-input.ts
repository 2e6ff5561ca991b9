import { useEffect } from "react";

const forms = new Set<() => boolean>();

/** For a form that stands in a screen itself: whoever leaves the screen by the side bar is asked first. Dialogs and drawers take `hasChanges`. */
export function useUnsavedInput(hasChanges: () => boolean): void {
  useEffect(() => {
    forms.add(hasChanges);
    return () => void forms.delete(hasChanges);
  });
}

export const hasUnsavedInput = () => [...forms].some((hasChanges) => hasChanges());
