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
        Raylib.InitAudioDevice();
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

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Fetch(void* buffer, uint frames) => s_mixer?.Read(new Span<float>(buffer, (int)frames * 2));
}
