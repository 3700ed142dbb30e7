/*
 * Animates a hundred walkers in one host and measures a frame with and without writing their
 * skins. Gather starts a clip state for each, and Frame moves the bodies by the speed in that
 * state before it steps the host. FrameWithSkin calls Frame first, so the difference between the
 * two is the skinning.
 */
using BenchmarkDotNet.Attributes;
using Corvane.Engine;
using Corvane.Engine.Animation;

namespace Corvane.Bench;

/// <summary>A hundred people who walk and run through the town: clips, pose, feet and skin.</summary>
[MemoryDiagnoser]
public class WalkingPeople
{
    private const int Count = 100;

    private readonly ClipPlayer[] _players = new ClipPlayer[Count];
    private readonly ClipState[] _states = new ClipState[Count];
    /// <summary>
    /// One buffer serves all: each person overwrites the one before.
    /// </summary>
    private readonly System.Numerics.Matrix4x4[] _skin = new System.Numerics.Matrix4x4[Skeleton.BoneCount];
    private Host _host = null!;
    private string _saves = "";

    [GlobalSetup]
    public void Gather()
    {
        _saves = Directory.CreateTempSubdirectory("corvane-bench-").FullName;
        _host = new Host(new HostOptions { SavesFolder = _saves, ContentFolder = Engine.Content.ContentFolder.Find(), IsDeterministic = true });
        ClipLibrary clips = _host.Animation.Clips;
        // The mixer is shared; speed and time belong to each walker's own state.
        Mixer walking = Mixer.BySpeed(5.5f, clips.Find("idle")!, clips.Find("walk")!, clips.Find("run")!, clips.Find("sprint")!);
        for (int i = 0; i < Count; i++)
        {
            SceneObject walker = _host.World.Create("Walker");
            walker.Transform.Yaw = i * 11f;
            _players[i] = walker.Add<ClipPlayer>();
            _states[i] = _players[i].Play(walking);
            // Nine speeds from 0.1 to 0.9 of the fastest, repeated over the hundred.
            _states[i].Parameter = 0.1f + i % 9 * 0.1f;
            // Different starting times keep them from walking in step.
            _states[i].NormalizedTime = i * 0.37f;
        }
    }

    [GlobalCleanup]
    public void Leave()
    {
        _host.Dispose();
        Directory.Delete(_saves, true);
    }

    [Benchmark]
    public void Frame()
    {
        for (int i = 0; i < Count; i++)
        {
            Transform body = _players[i].Transform;
            // A parameter of 0.9 means 4.95 m a second, or 0.0825 m in this frame of a sixtieth.
            body.Position += body.Forward * (_states[i].Parameter * 5.5f / 60f);
        }

        _host.Frame(1.0 / 60.0);
    }

    [Benchmark]
    public void FrameWithSkin()
    {
        Frame();
        foreach (ClipPlayer player in _players)
        {
            player.Pose.WriteSkin(player.Rest, 1f, player.Transform.ToWorld, _skin);
        }
    }
}
