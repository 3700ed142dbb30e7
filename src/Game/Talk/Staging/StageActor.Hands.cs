using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;

namespace Corvane.Game.Talk.Staging;

/// <content>A hand is in the picture as a whole or not at all: head, brows and shoulders tell it too.</content>
internal sealed partial class StageActor
{
    /// <summary>From the wrist to the middle of an open hand, and round it.</summary>
    private const float ToPalm = 0.08f, HandRadius = 0.08f;

    /// <summary>Hands below that hang, rest on something or lie in the crook of an arm.</summary>
    private const float LowHand = -0.25f;

    /// <summary>Farther out a hand is on a hip or in a pocket.</summary>
    private const float AtSide = 0.19f;

    private static readonly string[] s_atSides = ["stand_hips", "stand_pockets", "stand_behind", "stand_hips2"];

    /// <summary>The middle of the shoulders and a hanging elbow, from the joint of the chest.</summary>
    private static readonly Vector3 s_shoulders = new(0f, 0.165f, -0.012f), s_elbow = new(0.2f, -0.24f, 0f);

    private bool _hidesHands;

    /// <summary>Whether the rim of the picture or the words cut through what is there, with a radius.</summary>
    public Func<Vector3, float, bool>? IsCut { get; set; }

    /// <summary>Whatever he holds, takes or gives is worth half a hand.</summary>
    private bool NeedsHands(MotionClip clip) => HoldsThing || (Partner is { IsDestroyed: false, HoldsThing: true } && clip.Name is Gesture + "offer" or Gesture + "reach" or Gesture + "hand_over");

    /// <summary>Nobody sees arms sink or rise in a cut to another picture.</summary>
    public void SettleArms()
    {
        ClipLayer story = _clips.Layers[ClipPlayer.StoryLayer];
        if (_pose == null && _once == null && !TalksWithHands)
        {
            story.FadeTo(0f, 0f);
        }

        if (story.Current?.Clip is { } clip)
        {
            story.Parts = PartsOf(clip, NeedsHands(clip) || !ShowsHalfAHand(clip));
        }

        SettleStance();
    }

    /// <summary>Nor do hands look out over the words that only lie before his belly: there he has them at his sides.</summary>
    private void SettleStance()
    {
        if (_hidesHands)
        {
            _hidesHands = false;
            Stand("", 0f);
            KeepStance();
        }

        MotionClip? stance = _stance.Length > 0 ? Host.Animation.ClipOf(_stance) : _clips.Current?.Clip;
        if (IsCut == null || HoldsThing || _tools.Count > 0 || IsSitting || stance?.Name.StartsWith("stand_", StringComparison.Ordinal) != true || HasOwnSeat(Transform))
        {
            return;
        }

        stance.Sample(0f, out Stance hands);
        if (IsBeforeBelly(hands.RightHand.Place, 1f) || IsBeforeBelly(hands.LeftHand.Place, -1f))
        {
            _hidesHands = true;
            Stand(FreeStance(s_atSides), 0f);
        }
    }

    private bool IsBeforeBelly(Vector3 wrist, float side) => MathF.Abs(wrist.X) < AtSide && wrist.Z > 0f && IsSeenInHalf(wrist, side);

    /// <summary>Until then they stay up or down as they are.</summary>
    private bool MovesArms(MotionClip clip) =>
        NeedsHands(clip) || (_clips.Layers[ClipPlayer.StoryLayer] is { Weight: > 0f } story ? (story.Parts & BodyParts.Arms) != 0 : !ShowsHalfAHand(clip));

    private BodyParts PartsOf(MotionClip clip, bool movesArms)
    {
        bool isOnGround = IsOnGround;
        BodyParts parts = LeavesLeftArm(clip) ? BodyParts.Head | BodyParts.RightArm : isOnGround ? BodyParts.Head | BodyParts.Arms : BodyParts.UpperBody;

        // A chest that leans by itself would lift the hands off his lap.
        return movesArms ? parts : isOnGround || HasOwnSeat(Transform) ? BodyParts.Head : parts & ~BodyParts.Arms;
    }

    private bool ShowsHalfAHand(MotionClip clip)
    {
        if (IsCut == null || clip.Partner != null)
        {
            return false;
        }

        // What passes does so with its beat; what goes on may rise into the picture at any time.
        const int Moments = 6;
        float? beat = clip.IsLooping ? null : clip.TimeOf("beat");
        for (int i = 0; i < (beat == null ? Moments : 1); i++)
        {
            clip.Sample(beat ?? clip.Length * i / Moments, out Stance stance);
            if (IsHalfSeen(stance.RightHand.Place, 1f) || IsHalfSeen(stance.LeftHand.Place, -1f))
            {
                return true;
            }
        }

        return false;
    }

    private bool IsHalfSeen(Vector3 wrist, float side) =>
        wrist.Y > LowHand && IsSeenInHalf(wrist, side);

    private bool IsSeenInHalf(Vector3 wrist, float side) =>
        IsCut!(_clips.PointAt(Bone.Chest, s_shoulders + wrist + ToPalm * Maths.Normalize(wrist - s_elbow with { X = side * s_elbow.X })), HandRadius);
}
