export { default, OrderManagementPage } from "./order-workspace";
