using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Cameras;
using Corvane.Engine.Content;
using Corvane.Game.Core.Audio;
using Corvane.Game.Quests;
using Corvane.Game.Town;

namespace Corvane.Game.Minigames.Till;

/// <summary>
/// Beside the counter: the interact key takes over the till. A talk may hand it over, too, with
/// <c>do CashierMiniGameTrigger.TakeOver</c>; the shift begins once everybody has said what he had to say.
/// </summary>
public sealed class CashierMiniGameTrigger : MinigameTrigger
{
    private const double Rest = 1.0;
    private const string Screen = "ui/cashier";
    private const float Lens = 42f;
    private const int Priority = 60;

    /// <summary>How wide its ground is: whoever stands at the door or buys something doesn't mean it.</summary>
    private const float BehindCounter = 1.1f, AtTill = 0.7f;

    /// <summary>As the customers see it: a step behind the counter, and back at them, so that whoever pays stands left of the receipt.</summary>
    private static readonly Vector3 s_eye = new(0f, 1.5f, 1.15f);
    private static readonly Vector2 s_looks = new(194f, 6f);

    public string triggerName = "TILL_TAKE";
    public CashierMiniGameUI? cashierMiniGame;

    [Inject] private DialogueNotices _notices = null!;

    private bool _isHandedOver;

    /// <summary>Whoever stands behind the counter means the till, and not whom he talks to from before it, unless a quest goes on beside it.</summary>
    internal override bool ComesFirst => !IsGoalElsewhere;

    internal override bool IsPastime => true;

    internal override bool WantsLook => true;

    protected override bool Serves(ObjectiveType step) => step == ObjectiveType.CompleteJob;

    /// <summary>Adds a till to a room: where one takes it over, who stands in line before it, and how that looks from behind it.</summary>
    /// <param name="use">Its yaw looks at the customers.</param>
    public static void Place(Scene scene, RoomPlaces.Use use, RoomPlaces.Queue queue)
    {
        Transform till = scene.World.Create("Till", scene: scene).Transform;
        till.Place(queue.position, Maths.Turn(use.yaw + 180f));
        CashierMiniGameUI screen = scene.World.Copy(scene.World.Host.Assets.Get<Template>(Screen)!, active: false).Get<CashierMiniGameUI>()!;
        scene.World.MoveToScene(screen.Object, scene);
        screen.line = scene.World.Create("Customers", till).Add<TillQueue>();
        VirtualCamera camera = scene.World.Create("Behind the till", till, active: false).Add<VirtualCamera>();
        camera.Transform.LocalPosition = s_eye;
        camera.Transform.LocalRotation = Maths.Turn(s_looks.X, s_looks.Y, 0f);
        (camera.FieldOfView, camera.Priority, camera.BlendTime) = (Lens, Priority, 0.4f);
        screen.miniGameCamera = camera.Object;
        Place<CashierMiniGameTrigger>(scene, "Take the till", use.position, use.yaw, trigger => trigger.cashierMiniGame = screen, BehindCounter);
    }

    [Callable]
    public void TakeOver() => _isHandedOver = true;

    protected override void OnWake() => objName = triggerName;

    /// <summary>Whoever hammers on the key when a shift is over doesn't begin the next one.</summary>
    protected override bool IsOpen() => base.IsOpen() && cashierMiniGame is { Object.IsActive: false } till && Time.Now - till.ClosedAt > Rest;

    protected override bool Act()
    {
        Leave();
        if (cashierMiniGame == null)
        {
            Log.Warning("[CashierMiniGameTrigger] CashierMiniGameUI not found! Cannot open mini-game.");
            return false;
        }

        // Whom somebody has asked before the counter goes behind it, and doesn't stand among his own customers.
        if (Player is { } player && Maths.Level(player.Transform.Position - Transform.Position).Length() > AtTill)
        {
            player.Teleport(Transform.Position, Maths.Turn(Transform.Yaw));
        }

        cashierMiniGame.Open();
        return true;
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (_isHandedOver && _notices.Running == null)
        {
            _isHandedOver = false;
            Act();
        }
    }
}
