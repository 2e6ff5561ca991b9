/** The channels between the sign-in page and the host. */
export const IPC_CHANNELS = {
  GET_STATE: "signin:get-state",
  LOGIN: "signin:login",
  CHANGE_PASSWORD: "signin:change-password",
  CANCEL: "signin:cancel",
  STATE: "signin:state",
} as const;
