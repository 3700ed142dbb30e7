using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Social;

/// <summary>How people stand who only wait: with their weight on one leg, and no two beside each other in the same way.</summary>
public static class Stances
{
    /// <summary>From so near one sees two who stand alike.</summary>
    private const float Beside = 5f;

    /// <summary>Behind the name of a clip: the mirror image, which looks the same from the other side.</summary>
    private const char Mirrored = '2';

    private static readonly string[] s_waiting =
    [
        "stand_pocket", "stand_folded", "stand_hips", "stand_pockets", "stand_elbow", "stand_behind", "stand_chin", "stand_rest", "stand_wrist",
        "stand_cross", "stand_belly", "stand_neck", "stand_hips2", "stand_pocket2", "stand_elbow2",
    ];

    /// <summary>On one seat: the first is everybody's until somebody beside him sits like that.</summary>
    private static readonly string[] s_sitting = ["sit_loop", "sit_lap", "sit_across", "sit_elbows", "sit_arms", "sit_heels", "sit_chin"];

    /// <summary>What looks different with the head in the same place: where a picture was chosen by hand, it stays there.</summary>
    private static readonly string[][] s_alike = [["sit_loop", "sit_lap", "sit_across"], ["sit_listen", "sit_listen2"], ["sit_ground", "sit_ground_apart"], ["sit_floor", "sit_floor_apart"]];

    /// <summary>Whether somebody sits on a seat and has nothing to do there.</summary>
    public static bool IsSitting(string? clip) => Array.IndexOf(s_sitting, clip) >= 0;

    /// <summary>Whether somebody only waits so.</summary>
    public static bool IsStanding(string clip) => Array.IndexOf(s_waiting, clip) >= 0;

    /// <summary>What is asked of his body; whoever is only to sit doesn't do so as his neighbours do.</summary>
    public static MotionClip Vary(Host host, ClipPlayer who, MotionClip clip)
    {
        if (clip.Name != s_sitting[0])
        {
            return clip;
        }

        foreach (string sits in s_sitting)
        {
            if (!IsTaken(host, who, sits))
            {
                return host.Animation.ClipOf(sits);
            }
        }

        return host.Animation.ClipOf(host.ShowChance.Pick(s_sitting));
    }

    /// <summary>The same seat for the next one in a row: his hands lie elsewhere.</summary>
    /// <param name="number">His own, so that he keeps his hands where they are as long as he sits there.</param>
    public static string VaryHands(string clip, int number)
    {
        foreach (string[] alike in s_alike)
        {
            if (alike[0] == clip)
            {
                return alike[number % alike.Length];
            }
        }

        return clip;
    }

    /// <summary>A way to stand in which nobody beside him stands.</summary>
    public static MotionClip Choose(Host host, ClipPlayer who)
    {
        int first = host.ShowChance.Whole(0, s_waiting.Length);
        for (int i = 0; i < s_waiting.Length; i++)
        {
            string stance = s_waiting[(first + i) % s_waiting.Length];
            if (!IsTaken(host, who, stance))
            {
                return host.Animation.ClipOf(stance);
            }
        }

        return host.Animation.ClipOf(s_waiting[first]);
    }

    /// <summary>Whether somebody beside him stands like that, or he does so himself.</summary>
    /// <param name="stance">The name of a clip; also of a gesture that is held for a while.</param>
    public static bool IsTaken(Host host, ClipPlayer who, string stance)
    {
        ReadOnlySpan<char> look = LookOf(stance);
        IReadOnlyList<Renderer> seen = host.Picture.Renderers;
        for (int i = 0; i < seen.Count; i++)
        {
            if (seen[i] is PersonFigure { Player: { } player } && Vector3.DistanceSquared(player.Transform.Position, who.Transform.Position) < Beside * Beside
                && ShownBy(player) is { } other && LookOf(other).SequenceEqual(look))
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>What covers the rest of his body.</summary>
    private static string? ShownBy(ClipPlayer body)
    {
        for (int i = ClipPlayer.StoryLayer; i > ClipPlayer.BodyLayer; i--)
        {
            if (i != ClipPlayer.HitLayer && body.Layers[i] is { Weight: > 0f, Current.Clip.Name: { } name })
            {
                return name;
            }
        }

        return body.Current?.Clip?.Name;
    }

    /// <summary>From a few steps off these can't be told apart.</summary>
    private static ReadOnlySpan<char> LookOf(string stance) => stance switch
    {
        "stand_both" or "stand_boss" or "stand_runner" or "gesture_akimbo" => "stand_hips",
        "stand_cross" or "stand_belly" or "gesture_fold" => "stand_folded",
        "gesture_ponder" => "stand_chin",
        "stand_pockets" => "stand_pocket",
        "idle" => "stand_rest",
        _ => stance.AsSpan().TrimEnd(Mirrored),
    };
}
