using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Interaction;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Town;

/// <summary>A bench or chair: one walks there and sits down, and gets up by the same key. Its object stands where the feet of the seated body do, facing as one sits.</summary>
public sealed class Seat : Interactable
{
    private const string SitDown = "SEAT_SIT", GetUp = "SEAT_RISE";

    private const float Elbows = 0.75f, SetsOff = 0.5f;

    private FigurantPool? _people;
    private bool _isTaken;

    /// <summary>Adds a seat to a scene, for a body that sits at this place and looks that way.</summary>
    public static Seat Place(Scene scene, Vector3 place, float yaw) => Place<Seat>(scene, "Seat", place, yaw);

    internal override bool IsPastime => Player is not { IsSitting: true };

    protected override void OnWake() => objName = SitDown;

    /// <summary>Two can share a bench, but not its middle.</summary>
    private bool IsSomebodyHere => (_people ??= World.Find<FigurantPool>())?.IsSomebodyAt(Transform.Position, Elbows) == true;

    /// <summary>Whoever wants to walk gets up first.</summary>
    protected override void OnFrame()
    {
        base.OnFrame();
        if (_isTaken && Player is { IsSitting: true, IsHeldByOthers: false } player && player.Input.move.Length() > SetsOff)
        {
            player.StandUp(null);
        }
    }

    protected override bool IsOpen() => Player is { IsSitting: true } ? _isTaken : base.IsOpen() && IsBeforePlayer && !IsSomebodyHere;

    protected override bool Act()
    {
        if (Player is not { IsMovingToPosition: false } player)
        {
            return false;
        }

        if (player.IsSitting)
        {
            player.StandUp(null);
        }
        else
        {
            player.SitOnChair(Transform, () =>
            {
                if (player.IsSitting)
                {
                    Offer(GetUp);
                    player.StoodUp += OfferAgain;
                }

                void OfferAgain()
                {
                    player.StoodUp -= OfferAgain;
                    Offer(SitDown);
                }
            });
        }

        return true;
    }

    private void Offer(string next)
    {
        (objName, _isTaken) = (next, next == GetUp);
        ShowPrompt();
    }
}
