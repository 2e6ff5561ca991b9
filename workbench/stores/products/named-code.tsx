/** A colour or size above the code that SHEIN knows it by. */
export const NamedCode = ({ name, code }: { name: string; code: string }) => (
  <div className="table-text-stack">
    <strong className="table-ellipsis-line" title={name}>{name}</strong>
    <span className="table-secondary-line" title={code}>{code}</span>
  </div>
);
