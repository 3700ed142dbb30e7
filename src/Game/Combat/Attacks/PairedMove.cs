using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Combat.Attacks;

/// <summary>A clip for two: a grab, a throw, a finisher. Each plays his part, and their hands hold on to each other.</summary>
public static class PairedMove
{
    /// <summary>So long they take to stand as the clip wants them.</summary>
    private const float Fade = 0.12f;

    /// <summary>Runs as long as the move does. However it ends, both are free again; nothing happens when one of them can't be had.</summary>
    /// <param name="mark">The moments of the clip at which it hurts.</param>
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
            CharacterBody? own = leader.Get<CharacterBody>(), body = victim.Get<CharacterBody>();
            for (float elapsed = 0f; elapsed < Fade && leader.Body.Pair == pair;)
            {
                float share = MathF.Min(1f, leader.Time.FrameTime / (Fade - elapsed));
                elapsed += leader.Time.FrameTime;
                Vector3 missing = Maths.Level(leader.Transform.Position + (way * clip.PartnerDistance) - victim.Transform.Position) * share;
                body?.Move(missing * 0.5f);
                own?.Move(missing * -0.5f);
                yield return null;
            }

            (his.Partner, other.Partner) = (other, his);
            ClipState state = his.Play(clip, Fade, fromStart: true);
            leader.CarryBy(state);
            ClipState part = other.Play(leader.Host.Animation.ClipOf(clip.Partner), Fade, fromStart: true);
            victim.Get<CharacterCombat>()?.CarryBy(part);
            float lies = part.Clip?.TimeOf("fall") ?? float.MaxValue;
            for (int next = 0; leader.Body.Pair == pair && state is { IsCurrent: true, HasEnded: false };)
            {
                pair.HasFallen = part.Time >= lies;
                for (; next < clip.Marks.Count && clip.Marks[next].Time <= state.Time; next++)
                {
                    if (clip.Marks[next].Name == mark)
                    {
                        blow();
                    }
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
