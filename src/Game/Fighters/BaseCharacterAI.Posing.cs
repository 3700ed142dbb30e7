using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;

namespace Corvane.Game.Fighters;

/// <content>Gestures, and ways to stand that aren't the fighting stance.</content>
public abstract partial class BaseCharacterAI
{
    private const float PoseFade = 0.22f;

    /// <summary>Legs for every direction, to be joined by his own idle and his own way to come.</summary>
    private protected static readonly string[] FightingGaits = ["run_fight", "walk_back", "run_back", "walk_left", "run_left", "walk_right", "run_right"];

    private Alarm? _pose;

    /// <summary>Shows one gesture and is himself again. Blows end it.</summary>
    private protected IEnumerator Pose(string clip)
    {
        Gesture(Host.Animation.ClipOf(clip));
        while (IsPosing && _pose is { IsSet: true })
        {
            yield return null;
        }
    }

    /// <summary>Begins a gesture.</summary>
    /// <param name="seconds">How long one lasts that loops; else until it is ended.</param>
    private protected void Gesture(MotionClip clip, float seconds = float.PositiveInfinity)
    {
        if (_animationPlayer == null || !Body.IsFree)
        {
            return;
        }

        EndPose();
        StandStill();
        IsPosing = true;
        ClipState state = _animationPlayer.Play(clip, PoseFade, fromStart: !clip.IsLooping);
        if (!clip.IsLooping)
        {
            CarryBy(state);
            seconds = clip.Length;
        }

        if (float.IsFinite(seconds))
        {
            (_pose ??= new Alarm(this, EndPose)).Set(seconds);
        }
    }

    private protected void EndPose()
    {
        if (IsPosing)
        {
            IsPosing = false;
            _pose?.Clear();
            CarryBy(null);
        }
    }

    /// <summary>Each clip at its own speed, so that no foot slides.</summary>
    private protected Mixer GaitsOf(params ReadOnlySpan<string> clips)
    {
        var mixer = new Mixer { KeepsUp = true };
        foreach (string name in clips)
        {
            MotionClip clip = Host.Animation.ClipOf(name);
            mixer.Clips.Add(new MixerClip { Clip = clip, At = new Vector2(clip.Travel.X, clip.Travel.Z) / clip.Length });
        }

        return mixer;
    }
}
