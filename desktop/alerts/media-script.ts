/**
 * Measures or plays the file that its environment names, and prints {"durationMs":N}.
 * Opening may take 8 s; a playback ends 2 s after its measured length at the latest.
 */
export const MEDIA_SCRIPT = String.raw`
$ErrorActionPreference = 'Stop'
$ProgressPreference = 'SilentlyContinue'
Add-Type -ReferencedAssemblies PresentationCore, WindowsBase, System.Xaml -TypeDefinition @'
using System;
using System.Globalization;
using System.Windows.Media;
using System.Windows.Threading;

public static class CorvelOrderAudio
{
    public static string Run(string path, bool probe)
    {
        Uri address = new Uri(path, UriKind.Absolute);
        if (!address.IsFile) throw new ArgumentException("Not a local file");
        double duration = 0;
        bool succeeded = false;
        MediaPlayer player = new MediaPlayer();
        DispatcherFrame frame = new DispatcherFrame();
        DispatcherTimer watchdog = new DispatcherTimer();
        Action<bool> finish = delegate(bool outcome) { succeeded = outcome; frame.Continue = false; };
        player.IsMuted = probe;
        player.Volume = probe ? 0 : 1;
        player.MediaOpened += delegate
        {
            bool isSound = player.HasAudio && !player.HasVideo && player.NaturalDuration.HasTimeSpan;
            duration = isSound ? player.NaturalDuration.TimeSpan.TotalMilliseconds : 0;
            if (duration <= 0 || duration > 30000) { finish(false); return; }
            if (probe) { finish(true); return; }
            watchdog.Stop();
            watchdog.Interval = TimeSpan.FromMilliseconds(duration + 2000);
            watchdog.Start();
            player.Play();
        };
        player.MediaEnded += delegate { finish(true); };
        player.MediaFailed += delegate { finish(false); };
        watchdog.Tick += delegate { finish(false); };
        watchdog.Interval = TimeSpan.FromSeconds(8);
        try
        {
            watchdog.Start();
            player.Open(address);
            Dispatcher.PushFrame(frame);
        }
        finally
        {
            watchdog.Stop();
            player.Stop();
            player.Close();
        }
        if (!succeeded) throw new InvalidOperationException("The sound cannot be played");
        return "{\"durationMs\":" + Math.Round(duration).ToString("0", CultureInfo.InvariantCulture) + "}";
    }
}
'@
[Console]::Out.WriteLine([CorvelOrderAudio]::Run($env:CORVEL_ORDER_AUDIO_FILE, $env:CORVEL_ORDER_AUDIO_MODE -eq 'probe'))
`;
