using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Corvane.Engine;
using Corvane.Engine.Sound;
using Raylib_cs;

namespace Corvane.Desktop.Sound;

/// <summary>Lets the sound card fetch what the mixer has. Without a card the game stays silent and its sound clock runs with the frames.</summary>
public sealed unsafe class SoundCard : IDisposable
{
    // The card plays from three pieces of 10 ms, which it fills one by one.
    private const int BufferedFrames = SoundFormat.Rate * 30 / 1000;

    private static SoundMixer? s_mixer;

    private readonly AudioStream _stream;
    private readonly bool _isOpen;

    public SoundCard(Host host)
    {
        // Whether there is a card is told below, in one line.
        SilenceSearch();
        Raylib.SetTraceLogLevel(TraceLogLevel.Error);
        Raylib.InitAudioDevice();
        Raylib.SetTraceLogLevel(TraceLogLevel.Warning);
        if (!Raylib.IsAudioDeviceReady())
        {
            host.Log.Warning("[Sound] There is no sound card, so the game is silent.");
            return;
        }

        _stream = Raylib.LoadAudioStream(SoundFormat.Rate, 32, 2);
        if (!Raylib.IsAudioStreamValid(_stream))
        {
            host.Log.Warning("[Sound] The sound card refuses to play, so the game is silent.");
            Raylib.CloseAudioDevice();
            return;
        }

        _isOpen = true;
        s_mixer = host.Sound.Mixer;
        s_mixer.UseCard(BufferedFrames);
        Raylib.SetAudioStreamCallback(_stream, &Fetch);
        Raylib.PlayAudioStream(_stream);
    }

    public void Dispose()
    {
        if (!_isOpen)
        {
            return;
        }

        Raylib.StopAudioStream(_stream);
        Raylib.UnloadAudioStream(_stream);
        Raylib.CloseAudioDevice();
        s_mixer?.UseCard(-1);
        s_mixer = null;
    }

    /// <summary>Linux's sound library would fill the console with every place where it found no card.</summary>
    private static void SilenceSearch()
    {
        if (OperatingSystem.IsLinux() && NativeLibrary.TryLoad("libasound.so.2", out nint library)
            && NativeLibrary.TryGetExport(library, "snd_lib_error_set_handler", out nint setHandler))
        {
            var set = (delegate* unmanaged[Cdecl]<delegate* unmanaged[Cdecl]<byte*, int, byte*, int, byte*, void>, int>)setHandler;
            set(&Ignore);
        }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Ignore(byte* file, int line, byte* function, int error, byte* format) { }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Fetch(void* buffer, uint frames) => s_mixer?.Read(new Span<float>(buffer, (int)frames * 2));
}
