/*
 * Every frame MindRain compares whether he needs an umbrella with whether he holds one, and acts
 * only where the two differ, so stopping, resting or the end of the rain puts it away.
 */
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Things;

namespace Corvane.Game.Town.Crowd;

/// <content>An umbrella, for those who are on their way in the rain.</content>
public sealed partial class AmbientNPC
{
    private const string Holds = "gesture_hold";
    private const float HandFades = 0.4f;

    /// <summary>Two of five have forgotten theirs, and walk faster.</summary>
    private static readonly string[] s_umbrellas = ["umbrella_up", "", "umbrella_red", "umbrella_yellow", "", "umbrella_green", "umbrella_up"];

    private HeldThing? _umbrella;

    private void MindRain()
    {
        bool needsOne = _weather.IsRaining && CurrentState == AmbientNPCState.Walking && !IsChild;
        if (needsOne == _umbrella.IsAlive())
        {
            return;
        }

        // His Id settles which one he owns: 8 % 7 is 1, an empty name, so he goes without. The
        // cast to uint keeps a negative Id from giving a negative index.
        if (!needsOne)
        {
            ShutUmbrella();
        }
        else if (s_umbrellas[(int)((uint)Id % s_umbrellas.Length)] is { Length: > 0 } own && _clips is { } body && Host.Animation.Clips.Find(Holds) is { } hold)
        {
            _umbrella = HeldThing.Give(body, own);
            body.Layers[ClipPlayer.BearingLayer].Parts = BodyParts.RightArm;
            body.Play(hold, HandFades, ClipPlayer.BearingLayer);
        }
    }

    private void ShutUmbrella()
    {
        if (_umbrella.IsAlive())
        {
            _umbrella!.Object.Destroy();
            _clips?.Layers[ClipPlayer.BearingLayer].FadeTo(0f, HandFades);
        }

        _umbrella = null;
    }
}
