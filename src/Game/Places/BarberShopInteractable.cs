using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Interaction;
using Corvane.Game.Quests.World;
using Corvane.Game.Town;

namespace Corvane.Game.Places;

/// <summary>The barber's free chair: one sits in it as long as one looks into the mirror.</summary>
public sealed class BarberShopInteractable : ScreenInteractable
{
    /// <summary>From the middle of the seat to the feet of whoever sits there.</summary>
    private const float Knees = 0.46f;

    /// <summary>The middle of the chair.</summary>
    public Vector3 seat;

    [Inject] private QuestWorldSpawner _questWorld = null!;

    private SceneObject? _chair;
    private bool _sits;

    protected override string Screen => Screens.Barber;

    /// <summary>While the story has something to say to the barber, or he to it, nobody else's hair is cut.</summary>
    protected override bool IsOpen() => !_questWorld.IsInStory("pakdarto") && base.IsOpen();

    protected override void OnWake() => objName = "BARBER_SIT";

    protected override bool Act()
    {
        if (Player is not { } player)
        {
            return false;
        }

        _chair ??= World.Create("Chair", Transform);
        _chair.Transform.Place(seat + Transform.Forward * Knees, Transform.Rotation);
        player.SitOnChairImmediate(_chair.Transform);
        _sits = player.IsSitting;
        return base.Act();
    }

    /// <summary>He has something to say about it, and mustn't stand where the camera does.</summary>
    private void ShowBarber()
    {
        if (World.Find<RoomPeople>()?.Find("pakdarto") is { } barber)
        {
            Player?.Show(barber.Transform.Position);
        }
    }

    protected override void OnFrame()
    {
        if (_sits && !IsShowing)
        {
            _sits = false;
            Player?.StandUp(ShowBarber);
        }

        base.OnFrame();
    }
}
