using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Combat.Attacks;

/// <summary>A clip for two: a grab, a throw. Each plays his part, and their hands hold on to each other.</summary>
public static class PairedMove
{
    private const float Fade = 0.12f;

    /// <summary>Runs as long as the move does. However it ends, both are free again; nothing happens when one of them can't be had.</summary>
    /// <param name="mark">The moment of the clip at which it hurts.</param>
    public static IEnumerator Play(CharacterCombat leader, FighterBody victim, MotionClip clip, string mark, Action blow)
    {
        ClipPlayer? his = leader.AnimationPlayer, other = victim.Get<ClipPlayer>();
        if (his == null || other == null || clip.Partner == null || FighterPair.Join(leader.Body, victim) is not { } pair)
        {
            yield break;
        }

        try
        {
            Vector3 way = Maths.Normalize(Maths.Level(victim.Transform.Position - leader.Transform.Position));
            way = way == Vector3.Zero ? leader.Transform.Forward : way;
            leader.Transform.Rotation = Maths.Turn(Maths.Yaw(way));
            victim.Transform.Rotation = Maths.Turn(Maths.Yaw(-way));
            victim.Get<Engine.Physics.CharacterBody>()?.Move(Maths.Level(leader.Transform.Position + way * clip.PartnerDistance - victim.Transform.Position));
            (his.Partner, other.Partner) = (other, his);
            ClipState state = his.Play(clip, Fade, fromStart: true);
            leader.CarryBy(state);
            ClipState part = other.Play(leader.Host.Animation.ClipOf(clip.Partner), Fade, fromStart: true);
            victim.Get<CharacterCombat>()?.CarryBy(part);
            float at = clip.TimeOf(mark) ?? clip.Length;
            for (bool hasHurt = false; leader.Body.Pair == pair && state is { IsCurrent: true, HasEnded: false };)
            {
                if (!hasHurt && state.Time >= at)
                {
                    hasHurt = true;
                    blow();
                }

                yield return null;
            }
        }
        finally
        {
            his.Partner = other.Partner = null;
            pair.End();
        }
    }
}
