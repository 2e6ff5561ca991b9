/*
 * Speaks the number of new orders by running a PowerShell script in a hidden process. `speak`
 * checks the platform and count, passes the values through the environment and waits for the
 * process; `stop` ends that same process through the shared `current`.
 */
import { stillRunningError, stoppedError } from "./audio-error";
import { type HiddenProcess, type PowerShellTools, startHiddenPowerShell, systemTools } from "./hidden-powershell";

/** Announces new orders aloud. */
export interface OrderSpeaker {
  speak(count: number, options?: { test: boolean }): Promise<unknown>;
  stop(): void;
}

/**
 * Also written into the script and used by the sound controller to split larger counts, so all
 * three follow this value.
 */
export const MAX_SPOKEN = 500;

const SPEECH_MS = 20_000;
const FAILED = "语音播报未完成，请检查系统语音组件";

/**
 * Prefers an enabled Chinese voice and otherwise speaks English with the default one. JavaScript
 * fills in only `${MAX_SPOKEN}`; names such as `$count` stay for PowerShell.
 */
const SPEECH_SCRIPT = `
$ErrorActionPreference = 'Stop'
Add-Type -AssemblyName System.Speech
$count = [int]$env:CORVEL_ORDER_ALERT_COUNT
if ($count -lt 1 -or $count -gt ${MAX_SPOKEN}) { exit 2 }
$test = $env:CORVEL_ORDER_ALERT_TEST -eq '1'
$speaker = New-Object System.Speech.Synthesis.SpeechSynthesizer
try {
  $voice = $speaker.GetInstalledVoices() |
    Where-Object { $_.Enabled -and $_.VoiceInfo.Culture.Name -like 'zh-*' } |
    Select-Object -First 1
  if ($voice) {
    $speaker.SelectVoice($voice.VoiceInfo.Name)
    if ($test) { $speaker.Speak('这是新订单语音提醒测试。') }
    else { $speaker.Speak('您有 ' + $count + ' 个新的希音订单，请及时处理。') }
  } else {
    if ($test) { $speaker.Speak('This is a new order notification test.') }
    else { $speaker.Speak('You have ' + $count + ' new SHEIN orders. Please check your orders.') }
  }
} finally {
  $speaker.Dispose()
}
`;

/**
 * Refuses 0, 501, 1.5 and NaN alike.
 */
export function assertSpokenCount(count: number): void {
  if (!Number.isInteger(count) || count < 1 || count > MAX_SPOKEN) throw new TypeError("Invalid notification count");
}

/** Speaks through the speech synthesiser of Windows. */
export function createOrderSpeaker(options: Partial<PowerShellTools> = {}): OrderSpeaker {
  const tools = { ...systemTools, ...options };
  let current: HiddenProcess | undefined;

  return {
    async speak(count, { test } = { test: false }) {
      if (tools.platform !== "win32") throw new Error("当前系统暂不支持本地语音播报");
      assertSpokenCount(count);
      // Two voices at once help nobody: the later one stays silent.
      if (current?.exists()) return;
      // Kept after it ends, since `exists` tells whether it is still there. The count travels as
      // an environment value, so the script text stays constant.
      current = startHiddenPowerShell(
        {
          script: SPEECH_SCRIPT,
          environment: { CORVEL_ORDER_ALERT_COUNT: String(count), CORVEL_ORDER_ALERT_TEST: test ? "1" : "0" },
          timeLimitMs: SPEECH_MS,
          errors: { notStarted: FAILED, failed: FAILED, timedOut: FAILED, stillRunning: () => stillRunningError("系统语音组件") },
        },
        tools,
      );
      await current.result;
    },
    // Does nothing before the first speech, when `current` is still undefined.
    stop: () => current?.end(stoppedError()),
  };
}
