using Corvane.Engine.Animation;
using Corvane.Game.Player;

namespace Corvane.Game.Talk.Staging;

/// <content>Whoever is played listens with his whole body: each mood has its stance. Everybody else has brought his own.</content>
internal sealed partial class StageActor
{
    private const float StanceFade = 0.4f;

    private string _stance = "";

    /// <summary>The player, if this is he and no fight is about to begin.</summary>
    public PlayerManager? Played { get; set; }

    private static string StanceOf(string face) => face switch
    {
        "stern" or "cold" => "stand_cross",
        "rage" or "shout" => "stand_boss",
        "worry" or "sad" => "stand_elbow",
        "smile" or "proud" => "stand_hips",
        _ => "stand_pockets",
    };

    private void KeepStance()
    {
        bool isFree = Played is { IsSitting: false, Animator: { IsExternalAnimationActive: false, IsStill: true } } && !IsSitting;
        Stand(isFree ? StanceOf(Face) : "", _stance.Length == 0 ? 0f : StanceFade);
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
