using Corvane.Engine.Animation;
using Corvane.Game.Player;
using Corvane.Game.Social;

namespace Corvane.Game.Talk.Staging;

/// <content>Whoever is played listens with his whole body: each mood has its stance. Everybody else has brought his own, if it is one.</content>
internal sealed partial class StageActor
{
    private const float StanceFade = 0.4f;

    /// <summary>So long nobody who only listens stands in one way: from one picture to the next he may have shifted.</summary>
    private const double LongestStance = 9.0;

    private string _stance = "", _stanceFor = "", _told = "";
    private double _stoodSince;

    /// <summary>What his body did when he shifted.</summary>
    private string? _shiftedFrom;

    /// <summary>What his hands go on with once they have made the gesture of his line.</summary>
    private MotionClip? _after;

    /// <summary>Whether his hands move only because he talks.</summary>
    public bool TalksWithHands { get; private set; }

    /// <summary>Whether they still are where they were for his last line, and are about to sink.</summary>
    public bool LowersHands { get; private set; }

    /// <summary>The player, if this is he and no fight is about to begin.</summary>
    public PlayerManager? Played { get; set; }

    private static string[] StancesOf(string face) => face switch
    {
        "stern" or "cold" => ["stand_cross", "stand_boss"],
        "rage" or "shout" => ["stand_boss", "stand_cross"],
        "worry" or "sad" => ["stand_pocket", "stand_elbow", "stand_neck"],
        "smile" or "proud" => ["stand_hips", "stand_pockets", "stand_elbow2"],
        _ => ["stand_pockets", "stand_hips", "stand_pocket"],
    };

    /// <summary>How somebody else listens whose arms would only hang.</summary>
    private static readonly string[] s_listening = ["stand_elbow", "stand_hips", "stand_behind", "stand_folded", "stand_hips2", "stand_elbow2"];

    /// <summary>What hands do while somebody talks whom the talk asks for no gesture: each mood has its own.</summary>
    private static string[] HandsOf(string face, bool asks) => face switch
    {
        "worry" or "sad" => asks ? ["ask", "ponder"] : ["ponder", "keep", "tell"],
        "stern" or "cold" or "rage" => ["insist", "fold"],
        "flat" => asks ? ["fold", "ask"] : ["fold", "tell"],
        "soft" => ["tell", "keep"],
        "proud" => ["insist", "akimbo", "tell"],
        _ => asks ? ["ask", "ponder", "tell"] : ["tell", "insist", "akimbo"],
    };

    /// <summary>Whoever talks with free hands does it with them too, until the picture changes.</summary>
    /// <param name="line">Another number for each line, so that the same words always have the same gesture.</param>
    public void TalkWithHands(bool asks, int line)
    {
        if (_pose != null || HoldsThing)
        {
            return;
        }

        string[] hands = HandsOf(Face, asks);
        string gesture = hands[line % hands.Length];
        _told = gesture == _told || Stances.IsTaken(Host, _clips, Gesture + gesture) ? hands[(line + 1) % hands.Length] : gesture;
        MotionClip clip = Host.Animation.ClipOf(Gesture + _told)!;
        if (_once != null)
        {
            _after = clip;
            return;
        }

        (TalksWithHands, LowersHands) = (true, false);
        Play(clip);
    }

    /// <summary>His hands have told what he said with them.</summary>
    public void RestHands()
    {
        _after = null;
        LowersHands = TalksWithHands;
        if (TalksWithHands)
        {
            TalksWithHands = false;
            TakePose(GestureOut);
        }
    }

    private void KeepStance()
    {
        if (_hidesHands && !IsSitting && Played is null or { IsSitting: false, Animator: { IsExternalAnimationActive: false, IsStill: true } })
        {
            return;
        }

        if (Played == null)
        {
            // Nor does anybody listen with a hand behind his neck: in a headscarf it would be under the cloth.
            bool onlyHangs = !IsSitting && _clips.Current?.Clip?.Name is "stand_rest" or "stand_rest2" or "stand_neck" or "idle";
            if (onlyHangs && _stance.Length == 0 && !HoldsThing)
            {
                Stand(FreeStance(s_listening), 0f);
            }
            else if (!onlyHangs && (_shiftedFrom == null || _clips.Current?.Clip?.Name != _shiftedFrom))
            {
                // His body has got something else to do.
                _shiftedFrom = null;
                Stand("", 0f);
            }

            return;
        }

        bool isFree = Played is { IsSitting: false, Animator: { IsExternalAnimationActive: false, IsStill: true } } && !IsSitting;
        if (isFree && (_stance.Length == 0 || _stanceFor != Face))
        {
            _stanceFor = Face;
            Stand(FreeStance(StancesOf(Face)), _stance.Length == 0 ? 0f : StanceFade);
        }
        else if (!isFree)
        {
            Stand("", StanceFade);
        }
    }

    /// <summary>Nobody sees him do it between two pictures.</summary>
    private void Shift()
    {
        _stoodSince = _stoodSince > 0.0 ? _stoodSince : Time.Now;
        if (Played != null || IsSitting || HoldsThing || _pose != null || TalksWithHands || Time.Now < _stoodSince + LongestStance
            || _clips.Current?.Clip?.Name is not { } own || !(own == "idle" || Stances.IsStanding(own)))
        {
            return;
        }

        (_stoodSince, _shiftedFrom) = (Time.Now, own);
        int next = (Array.IndexOf(s_listening, _stance) + 1) % s_listening.Length;
        for (int i = 0; i < s_listening.Length; i++)
        {
            string stance = s_listening[(next + i) % s_listening.Length];
            if (!Stances.IsTaken(Host, _clips, stance))
            {
                Stand(stance, 0f);
                return;
            }
        }
    }

    /// <summary>The first in which nobody beside him stands.</summary>
    private string FreeStance(string[] stances)
    {
        foreach (string stance in stances)
        {
            if (stance == _stance || !Stances.IsTaken(Host, _clips, stance))
            {
                return stance;
            }
        }

        return stances[0];
    }

    private void Stand(string stance, float fade)
    {
        if (stance == _stance)
        {
            return;
        }

        ClipLayer bearing = _clips.Layers[ClipPlayer.BearingLayer];
        if (_stance.Length == 0 && bearing.Weight > 0f)
        {
            // His hands are busy with something that is no part of the talk.
            return;
        }

        _stance = stance;
        if (stance.Length > 0)
        {
            bearing.Parts = BodyParts.All;
            _clips.Play(Host.Animation.ClipOf(stance)!, fade, ClipPlayer.BearingLayer);
        }
        else
        {
            bearing.FadeTo(0f, fade);
        }
    }
}
