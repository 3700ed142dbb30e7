using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Interface;
using Corvane.Engine.Localisation;
using Corvane.Game.Interaction;
using Corvane.Game.Kit;
using Corvane.Game.Player;

namespace Corvane.Game.UI.Display;

/// <summary>
/// The prompt: the key to press, what it would do, and where or with whom. It hangs over the very thing or head it speaks of,
/// and beside the player where that is himself or out of sight.
/// </summary>
public sealed class InteractableUI : Component
{
    /// <summary>In interface units: how far it keeps from the rim, and from the corners, which belong to others: the map's reaches down farther than that of his health.</summary>
    private const float RimX = 40f, RimTop = 200f, CornerWidth = 590f, CornerHeight = 480f, HealthWidth = 760f, HealthHeight = 290f;

    /// <summary>Somebody nearer than this to the line from the lens past the player is hidden by him, in metres; and how slow is stopped.</summary>
    private const float Hidden = 0.5f, Stopped = 0.3f;

    /// <summary>The player's own head stays free: so wide and so high it is, in metres.</summary>
    private const float HeadWidth = 0.3f, HeadTop = 1.85f, Chin = 1.45f;

    /// <summary>Where it begins beside the player, from the middle of the picture's lower rim.</summary>
    private static readonly Vector2 s_besidePlayer = new(80f, 280f);

    /// <summary>Where it keeps to the rim: so far from the right, beside the key to the map, and from below.</summary>
    private static readonly Vector2 s_aside = new(160f, 80f);

    public Label? interactText;

    /// <summary>What the quest's steps are written on: while it is unfolded nothing lies over it.</summary>
    public Rectangle? questBoard;
    public string teleportSprite = "door-open";
    public string fightSprite = "hand-fist";
    public string talkSprite = "comment";
    public string interactSprite = "hand-pointer";
    public float popupDuration = 0.2f;
    public EaseKind popupEase = EaseKind.OutBack;

    [Inject] private PlacesInReach _placesInReach = null!;
    [Inject] private IPlayerService _players = null!;

    private Vector3 _baseScale = Vector3.One;
    private Interactable? _shown;

    public void SetInteractText(string text, string entryName, InteractionType type)
    {
        if (interactText == null)
        {
            return;
        }

        string icon = type switch
        {
            InteractionType.TELEPORT => teleportSprite,
            InteractionType.DIALOGUE => talkSprite,
            InteractionType.INTERACT => interactSprite,
            _ => fightSprite,
        };
        string sentence = Host.Texts.Get(entryName, values: [new TextValue("nameText", text)], fallback: text);
        interactText.Text = $"<sprite name=\"Interact\">  <color=#F6C344><sprite name=\"{icon}\"></color>  {sentence}";
    }

    protected override void OnWake() => _baseScale = Transform.LocalScale;

    protected override void OnEnable() => Transform.ScaleTo(_baseScale, popupDuration).From(Vector3.Zero).WithEase(popupEase);

    protected override void OnDisable()
    {
        Transform.KillTweens();
        Transform.LocalScale = _baseScale;
    }

    protected override void OnLateFrame()
    {
        if (interactText is { Rectangle: { Above: { } window } sign })
        {
            sign.Offset = FindPlace(window.Size, sign.Size);
        }

        ShowWhom();
    }

    /// <summary>Whoever stops before somebody sees him: the view turns until he stands beside the player, not behind his back.</summary>
    private void ShowWhom()
    {
        if (_placesInReach.Offered is not { interactionType: InteractionType.DIALOGUE } place || _players.PlayerManager is not { } player)
        {
            _shown = null;
            return;
        }

        if (place != _shown && player.Speed < Stopped && Host.Cameras.Main is { } camera)
        {
            _shown = place;
            Vector3 toPlayer = Maths.Level(player.Transform.Position - camera.View.Position), toWhom = Maths.Level(place.LookedAt - camera.View.Position);
            float aside = MathF.Abs((toPlayer.X * toWhom.Z) - (toPlayer.Z * toWhom.X)) / MathF.Max(toWhom.Length(), Hidden);
            if (toWhom.Length() > toPlayer.Length() && aside < Hidden)
            {
                player.Show(place.LookedAt);
            }
        }
    }

    private Vector2 FindPlace(Vector2 window, Vector2 size)
    {
        if (_placesInReach.Offered is { KeepsToRim: true })
        {
            return s_aside with { X = (window.X - size.X) * 0.5f - s_aside.X };
        }

        Vector2 beside = s_besidePlayer with { X = s_besidePlayer.X + size.X * 0.5f };
        if (_placesInReach.Offered is not { } place || Host.Cameras.Main is not { } camera || _players.PlayerTransform is not { } player
            || Maths.Level(place.LookedAt - player.Position).Length() < PlacesInReach.Within)
        {
            return beside;
        }

        Vector3 share = camera.View.ToShare(place.LookedAt + Vector3.UnitY * place.SignHeight, window.X / window.Y);
        if (share.Z < 0f || share.X is < 0f or > 1f)
        {
            return beside;
        }

        float most = (window.X - size.X) * 0.5f - RimX, x = Math.Clamp((share.X - 0.5f) * window.X, -most, most);
        float toRim = (window.X - size.X) * 0.5f, overHead = place.interactionType == InteractionType.INTERACT ? 0f : size.Y * 0.5f;
        float corner = x > toRim - CornerWidth ? CornerHeight : -x > toRim - HealthWidth ? questBoard is { Object.IsActive: true } ? CornerHeight : HealthHeight : RimTop;
        float y = PassHead(camera.View, player, window, size, new Vector2(x, share.Y * window.Y + overHead));
        return new Vector2(x, Math.Clamp(y, beside.Y, window.Y - corner));
    }

    private static float PassHead(in CameraView view, Transform player, Vector2 window, Vector2 size, Vector2 at)
    {
        float aspect = window.X / window.Y;
        Vector3 top = view.ToShare(player.Position + Vector3.UnitY * HeadTop, aspect), chin = view.ToShare(player.Position + Vector3.UnitY * Chin, aspect);
        float unit = (top.Y - chin.Y) * window.Y / (HeadTop - Chin), above = top.Y * window.Y + size.Y * 0.5f;
        bool isBefore = top.Z > 0f && MathF.Abs(at.X - (top.X - 0.5f) * window.X) < size.X * 0.5f + unit * HeadWidth * 0.5f;
        return isBefore && at.Y < above && at.Y > chin.Y * window.Y - size.Y * 0.5f ? above : at.Y;
    }
}
