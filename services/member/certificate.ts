import { createHash, createPrivateKey, generateKeyPairSync, randomBytes, sign, X509Certificate, type KeyObject } from "node:crypto";
import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";

export interface Certificate {
  key: string;
  cert: string;
  certFile: string;
}

const YEARS_VALID = 5;

/** The certificate of the state folder, made at the first start. It signs nothing but itself, so trusting it trusts this service alone. */
export function ensureCertificate(folder: string, now = new Date()): Certificate {
  mkdirSync(folder, { recursive: true });
  const certFile = join(folder, "member-service.crt");
  const keyFile = join(folder, "member-service.key");
  // A missing file, a passed end date or a key that does not fit replaces both files, so the key
  // hash changes as well.
  if (!isUsable(certFile, keyFile, now)) {
    const { privateKey, publicKey } = generateKeyPairSync("ec", { namedCurve: "P-256" });
    writeFileSync(keyFile, privateKey.export({ type: "pkcs8", format: "pem" }), { mode: 0o600 });
    writeFileSync(certFile, selfSigned(privateKey, publicKey, now));
  }
  return { key: readFileSync(keyFile, "utf8"), cert: readFileSync(certFile, "utf8"), certFile };
}

/** What `--ignore-certificate-errors-spki-list` of a Chromium browser takes, to trust this key and no other. */
export function certificateKeyHash({ cert }: Certificate): string {
  // The hash covers the public key with its algorithm, not the whole certificate.
  const publicKey = new X509Certificate(cert).publicKey.export({ type: "spki", format: "der" });
  return createHash("sha256").update(publicKey).digest("base64");
}

function isUsable(certFile: string, keyFile: string, now: Date): boolean {
  if (!existsSync(certFile) || !existsSync(keyFile)) return false;
  const cert = new X509Certificate(readFileSync(certFile));
  return Date.parse(cert.validTo) > now.getTime() && cert.checkPrivateKey(createPrivateKey(readFileSync(keyFile)));
}

function selfSigned(privateKey: KeyObject, publicKey: KeyObject, now: Date): string {
  const algorithm = sequence(objectId("2a8648ce3d040302")); // ecdsa-with-SHA256
  const name = sequence(der(0x31, sequence(objectId("550403"), der(0x0c, Buffer.from("Development member service")))));
  const until = new Date(now);
  until.setUTCFullYear(now.getUTCFullYear() + YEARS_VALID);
  // A start one day back lets a client whose clock runs behind accept the certificate at once.
  const from = new Date(now.getTime() - 86_400_000);
  // Tag 0x82 marks a DNS name and 0x87 an address in raw bytes. Browsers match the host against
  // these entries, not against the common name.
  const alternativeNames = sequence(der(0x82, Buffer.from("localhost")), der(0x87, Buffer.from([127, 0, 0, 1])));
  const serial = randomBytes(16);
  serial[0] = (serial[0]! & 0x7f) | 0x40; // positive and without a leading zero byte
  // The name stands here twice, as issuer and as subject, which makes the certificate self-issued.
  // The algorithm must equal the one beside the signature.
  const body = sequence(
    der(0xa0, der(0x02, Buffer.from([2]))), // version 3
    der(0x02, serial),
    algorithm,
    name,
    sequence(utcTime(from), utcTime(until)),
    name,
    publicKey.export({ type: "spki", format: "der" }),
    der(0xa3, sequence(sequence(objectId("551d11"), der(0x04, alternativeNames)))),
  );
  const signature = sign("sha256", body, privateKey);
  // The zero byte before the signature is the count of unused bits that a DER bit string starts
  // with.
  const certificate = sequence(body, algorithm, der(0x03, Buffer.concat([Buffer.from([0]), signature])));
  const lines = certificate.toString("base64").match(/.{1,64}/g) ?? [];
  return ["-----BEGIN CERTIFICATE-----", ...lines, "-----END CERTIFICATE-----", ""].join("\n");
}

function der(tag: number, content: Buffer): Buffer {
  const { length } = content;
  // A length below 128 is its own byte; 200 becomes 81 C8 and 300 becomes 82 01 2C. Two length
  // bytes reach up to 65,535.
  const size = length < 128 ? [length] : length < 256 ? [0x81, length] : [0x82, length >> 8, length & 0xff];
  return Buffer.concat([Buffer.from([tag, ...size]), content]);
}

function sequence(...parts: Buffer[]): Buffer {
  return der(0x30, Buffer.concat(parts));
}

function objectId(hex: string): Buffer {
  return der(0x06, Buffer.from(hex, "hex"));
}

function utcTime(time: Date): Buffer {
  // 2026-05-01T08:00:00.000Z becomes 260501080000Z, with a year of two digits.
  return der(0x17, Buffer.from(`${time.toISOString().slice(2, 19).replace(/[-:T]/g, "")}Z`));
}
