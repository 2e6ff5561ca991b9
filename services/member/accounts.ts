export interface DevelopmentAccount {
  username: string;
  /** The password of a fresh state folder. */
  password: string;
  /** The member's permanent id: names the data folder on the desktop. */
  dataId: string;
  mustChangePassword: boolean;
  blocked: boolean;
}

/** The member that a seller signs in with on a development run; owns the sample stores. */
export const DEMO_ACCOUNT: DevelopmentAccount = {
  username: "demo",
  password: "demo-2025",
  dataId: "3f1c6a52-7d0e-4b8a-9c41-5e2d8f60a7b1",
  mustChangePassword: false,
  blocked: false,
};

/** Must choose a new password at the first sign-in. */
export const FIRST_SIGN_IN_ACCOUNT: DevelopmentAccount = {
  username: "first",
  password: "first-2025",
  dataId: "8a94e0d3-25b6-4f17-a3cc-91b7d45e6f02",
  mustChangePassword: true,
  blocked: false,
};

export const BLOCKED_ACCOUNT: DevelopmentAccount = {
  username: "blocked",
  password: "blocked-2025",
  dataId: "c5d27b18-6e3f-4a90-8b5d-0f4a1c92e37d",
  mustChangePassword: false,
  blocked: true,
};

export const DEVELOPMENT_ACCOUNTS = [DEMO_ACCOUNT, FIRST_SIGN_IN_ACCOUNT, BLOCKED_ACCOUNT];
