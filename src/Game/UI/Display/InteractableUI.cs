using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Interface;
using Corvane.Engine.Localisation;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Interaction;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;
using Corvane.Game.Talk;
using Corvane.Game.Town;

namespace Corvane.Game.UI.Display;

/// <summary>
/// The prompt: the key to press, what it would do, and where or with whom. It hangs over the very thing or head it speaks of,
/// and beside the player where that is himself or out of sight.
/// </summary>
public sealed class InteractableUI : Component
{
    /// <summary>In interface units: how far it keeps from the rim.</summary>
    private const float RimX = 40f, RimTop = 200f;

    /// <summary>And how far something may keep it below its place before an arrow tells that it isn't about what it hangs over now; nearer than the second it goes again.</summary>
    private const float Strays = 110f, IsBack = 70f;

    /// <summary>The player's own body stays free: half its width, half a head's and its height, in metres, and how far off the sign keeps, in interface units.</summary>
    private const float HalfBody = 0.36f, HalfHead = 0.18f, BodyHeight = 1.85f, Gap = 14f, HighestLift = 180f;

    /// <summary>Somebody who stands shoulder to shoulder with the player has a head of his own: nearer than this it is the player's.</summary>
    private const float Himself = 0.1f;

    /// <summary>What lies so many metres nearer to the lens than the player is behind him.</summary>
    private const float AtHisBack = 0.4f;

    /// <summary>And what is so near to the lens itself can't be made out.</summary>
    private const float BesideLens = 0.8f, MadeOut = 2.2f;

    /// <summary>So far aside, as a share of the way past him, a thing has to lie before its sign changes sides.</summary>
    private const float Undecided = 0.15f;

    /// <summary>Where it begins beside the player, from the middle of the picture's lower rim.</summary>
    private static readonly Vector2 s_besidePlayer = new(80f, 280f);

    /// <summary>Where it keeps to the rim: so far from the right, beside the keys to the map, the backpack and the phone, and from below, over what is explained and called out there; in a fight above its keys, beside what explains them.</summary>
    private static readonly Vector2 s_aside = new(400f, 178f), s_asideInFight = new(40f, 140f);

    public Label? interactText;

    public string teleportSprite = "door-open";
    public string busSprite = "bus";
    public string fightSprite = "hand-fist";
    public string talkSprite = "comment";
    public string interactSprite = "hand-pointer";
    public float popupDuration = 0.2f;
    public EaseKind popupEase = EaseKind.OutBack;

    [Inject] private PlacesInReach _placesInReach = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private HeadsInView _heads = null!;

    private Vector3 _baseScale = Vector3.One;
    private DayTransitionUI? _card;

    /// <summary>On which side of the player it stands, while it would lie over him.</summary>
    private float _side;

    private HeadsInView.Detour _detour;
    private string _sentence = "";

    /// <summary>On which side what it speaks of is, where that can't be seen or is beside it; 0 where it hangs over that.</summary>
    private int _unseen;

    /// <summary>Where it would hang if nothing were in the way, and which arrow stands on it.</summary>
    private Vector2? _meant;
    private string _arrow = "";
    private RoomForSigns? _room;
    private CallsUI? _calls;
    private LessonsUI? _lessons;
    private UIManager? _screens;

    /// <summary>Whether it isn't seen for a moment, because the key does something else.</summary>
    public bool IsHeldBack { get; private set; }

    public void SetInteractText(string text, string entryName, InteractionType type)
    {
        if (interactText == null)
        {
            return;
        }

        string icon = type switch
        {
            InteractionType.TELEPORT => _placesInReach.Offered is Teleport { hasBoard: false } ? busSprite : teleportSprite,
            InteractionType.DIALOGUE => talkSprite,
            InteractionType.INTERACT => interactSprite,
            _ => fightSprite,
        };
        string sentence = Host.Texts.Get(entryName, values: [new TextValue("nameText", text)], fallback: text);
        _sentence = _placesInReach.Offered is { IsToBeWatched: true } ? sentence : $"<sprite name=\"Interact\">  <color=#F6C344><sprite name=\"{icon}\"></color>  {sentence}";
        Write();
    }

    /// <summary>What it doesn't hang over has an arrow to the side on which it is: nobody else in the picture is meant.</summary>
    private void Write() => interactText?.Text = _arrow.Length == 0 ? _sentence : $"{_sentence}  <color=#F6C344><sprite name=\"{_arrow}\"></color>";

    /// <param name="half">Half the sign's width.</param>
    private string ArrowFrom(Vector2 place, float half)
    {
        float least = _arrow.Length > 0 ? IsBack : Strays;
        return _unseen != 0 ? _unseen < 0 ? "arrow-left" : "arrow-right"
            : _meant is not { } meant ? ""
            : MathF.Abs(meant.X - place.X) > half + least - IsBack ? meant.X < place.X ? "arrow-left" : "arrow-right"
            : meant.Y - place.Y > least ? "arrow-up" : "";
    }

    protected override void OnWake() => _baseScale = Transform.LocalScale;

    protected override void OnEnable()
    {
        IsHeldBack = false;
        PopUp();
    }

    protected override void OnDisable()
    {
        Transform.KillTweens();
        Transform.LocalScale = _baseScale;
    }

    private void PopUp() => Transform.ScaleTo(_baseScale, popupDuration).From(Vector3.Zero).WithEase(popupEase);

    protected override void OnLateFrame()
    {
        KeepPromise();
        _placesInReach.Offered?.KeepSeen();
        if (interactText is { Rectangle: { Above: { } window } sign })
        {
            (_unseen, _meant) = (0, null);
            Vector2 place = FindPlace(window.Size, sign.Size);
            float passes = _placesInReach.Offered is { KeepsToRim: true } ? 0f
                : _heads.PassBy(place with { X = place.X + window.Width * 0.5f }, sign.Size * 0.5f, window.Height - CornerAt(place.X, sign.Size), ref _detour);
            sign.Offset = PassWords(window, sign.Size, place with { Y = MathF.Max(place.Y + passes, sign.Height * 0.5f + Gap) });
            if (ArrowFrom(sign.Offset, sign.Width * 0.5f) is var arrow && arrow != _arrow)
            {
                _arrow = arrow;
                Write();
            }
        }
    }

    /// <summary>It covers nothing that is just being read: it steps above that, or below what hangs high.</summary>
    private Vector2 PassWords(Rectangle window, Vector2 size, Vector2 at)
    {
        _calls = _calls.IsAlive() ? _calls : World.Find<CallsUI>();
        _lessons = _lessons.IsAlive() ? _lessons : World.Find<LessonsUI>();
        _screens = _screens.IsAlive() ? _screens : World.Find<UIManager>();
        at = PassWords(window, size, at, _screens?.News);
        at = PassWords(window, size, at, _lessons?.panel is { Alpha: > 0f } hint ? hint.Transform as Rectangle : null);
        return PassWords(window, size, at, _calls?.panel is { Alpha: > 0f } call ? call.Transform as Rectangle : null);
    }

    private static Vector2 PassWords(Rectangle window, Vector2 size, Vector2 at, Rectangle? words)
    {
        if (words == null)
        {
            return at;
        }

        Area all = window.ScreenArea, read = words.ScreenArea;
        float scale = all.Width / window.Width, bottom = (read.Bottom - all.Bottom) / scale, top = (read.Top - all.Bottom) / scale, middle = (read.Center.X - all.Center.X) / scale;
        float off = size.Y * 0.5f + Gap;
        return MathF.Abs(at.X - middle) >= (size.X + read.Width / scale) * 0.5f + Gap || at.Y + off <= bottom || at.Y - off >= top ? at
            : at with { Y = bottom + top < window.Height ? top + off : bottom - off };
    }

    /// <summary>While there is something to read the key puts that away, and right after the sign has changed it still does what that said before: so nothing else is promised.</summary>
    private void KeepPromise()
    {
        _card ??= World.Find<DayTransitionUI>();
        if ((_card is { IsToBeRead: true } || !_placesInReach.IsOfferedMeant) == IsHeldBack)
        {
            return;
        }

        IsHeldBack = !IsHeldBack;
        Transform.KillTweens();
        if (IsHeldBack)
        {
            Transform.LocalScale = Vector3.Zero;
        }
        else
        {
            PopUp();
        }
    }

    private Vector2 FindPlace(Vector2 window, Vector2 size)
    {
        if (_placesInReach.Offered is { KeepsToRim: true })
        {
            Vector2 aside = _fights.IsCombatModeEnabled ? s_asideInFight : s_aside;
            return aside with { X = (window.X - size.X) * 0.5f - aside.X };
        }

        Vector2 beside = s_besidePlayer with { X = s_besidePlayer.X + size.X * 0.5f };
        if (_placesInReach.Offered is not { } place || Host.Cameras.Main is not { } camera || _players.PlayerTransform is not { } player)
        {
            return beside;
        }

        float most = (window.X - size.X) * 0.5f - RimX;
        if (Maths.Level(place.SignedAt - player.Position).Length() is var away && away < (place.interactionType == InteractionType.DIALOGUE ? Himself : PlacesInReach.Within))
        {
            return PassBody(camera.View, player, window, size, beside, most);
        }

        Vector3 share = camera.View.ToShare(place.SignedAt + Vector3.UnitY * place.SignHeight, window.X / window.Y);
        if (share.Z < BesideLens || share.X is < 0f or > 1f || place.IsFaded || (share.Y > 1f && Vector3.Dot(Maths.Normalize(Maths.Level(camera.View.Forward)), Maths.Level(place.SignedAt - player.Position)) < AtHisBack) || (place.interactionType == InteractionType.INTERACT && place.SignHeight <= BodyHeight && IsAtHisBack(camera.View, place.SignedAt, player.Position, window, size, (share.X - 0.5f) * window.X)))
        {
            return Towards(camera.View, place.SignedAt, player.Position, window, size, beside, most);
        }

        float x = Math.Clamp((share.X - 0.5f) * window.X, -most, most);
        bool isHead = place.interactionType != InteractionType.TELEPORT && place.SignHeight > BodyHeight;
        float overHead = place.interactionType == InteractionType.INTERACT && !isHead ? 0f : size.Y * 0.5f, corner = CornerAt(x, size);
        var at = new Vector2(x, Math.Clamp(share.Y * window.Y + overHead, beside.Y, window.Y - corner));
        _meant = new Vector2((share.X - 0.5f) * window.X, MathF.Min(share.Y * window.Y + overHead, window.Y - RimTop));
        at = isHead ? PassFace(camera.View, place.SignedAt, player.Position, window, size, at, most) : at;
        return PassBody(camera.View, player, window, size, at, most, isHead ? MathF.Min(at.Y + HighestLift, window.Y - corner) : 0f);
    }

    /// <summary>What can't be seen has its sign beside the player, on the side on which it is: nothing else that stands there takes it for its own.</summary>
    private Vector2 Towards(in CameraView view, Vector3 place, Vector3 player, Vector2 window, Vector2 size, Vector2 at, float most)
    {
        (float middle, float _, float high) = Seen(view, player, window);

        // As one sees it past him: what is near the lens lies farther aside than it stands.
        Vector3 way = place - player, past = player - view.Position;
        _unseen = (way.X * past.Z) - (way.Z * past.X) < 0f ? -1 : 1;
        float x = Math.Clamp(middle + _unseen * (high * HalfBody / BodyHeight + size.X * 0.5f + Gap), -most, most);

        // Where it hangs over the thing all the same, and that isn't too near to be seen, it needs no arrow.
        Vector3 share = view.ToShare(place, window.X / window.Y);
        _unseen = share.Z > MadeOut && MathF.Abs((share.X - 0.5f) * window.X - x) < size.X * 0.5f ? 0 : _unseen;
        return at with { X = x };
    }

    /// <summary>Whether it lies between the player and the lens, where its sign would be on his body: beside him that would seem to hang over whatever is there.</summary>
    private static bool IsAtHisBack(in CameraView view, Vector3 place, Vector3 player, Vector2 window, Vector2 size, float x)
    {
        (float middle, float _, float high) = Seen(view, player, window);
        return Vector3.Dot(Maths.Normalize(Maths.Level(view.Forward)), Maths.Level(place - player)) < -AtHisBack && MathF.Abs(x - middle) < high * HalfBody / BodyHeight + size.X * 0.5f + IsBack;
    }

    /// <summary>How far from above the picture belongs to others there.</summary>
    private float CornerAt(float x, Vector2 size)
    {
        _room = _room.IsAlive() ? _room : World.Find<RoomForSigns>();
        return MathF.Max(RimTop, (_room?.Below(x, size.X * 0.5f) ?? 0f) + size.Y * 0.5f);
    }

    /// <summary>Where a corner of the picture keeps it down from over somebody's head, it stands beside him, so that his face stays free: towards the middle, unless the player is there.</summary>
    private Vector2 PassFace(in CameraView view, Vector3 feet, Vector3 player, Vector2 window, Vector2 size, Vector2 at, float most)
    {
        (float middle, float top, float high) = Seen(view, feet, window);
        if (at.Y - size.Y * 0.5f >= top - Gap)
        {
            return at;
        }

        (float hisMiddle, float _, float hisHeight) = Seen(view, player, window);
        float aside = MathF.Sign(middle) * (high * HalfHead / BodyHeight + size.X * 0.5f + Gap);
        bool isPlayerThere = MathF.Abs(middle - aside - hisMiddle) < hisHeight * HalfBody / BodyHeight + size.X * 0.5f;
        float place = isPlayerThere && MathF.Abs(middle + aside) <= most ? middle + aside : middle - aside;

        // Somebody else's head may be beneath it there: an arrow says whose it is.
        _unseen = middle < place ? -1 : 1;
        return at with { X = place };
    }

    /// <summary>Where somebody's head is and how tall he stands there, in interface units.</summary>
    private static (float Middle, float Top, float High) Seen(in CameraView view, Vector3 feet, Vector2 window)
    {
        Vector3 top = view.ToShare(feet + Vector3.UnitY * BodyHeight, window.X / window.Y);
        return ((top.X - 0.5f) * window.X, top.Y * window.Y, (top.Y - view.ToShare(feet, window.X / window.Y).Y) * window.Y);
    }

    /// <summary>Where it would lie over the player it rises above his head, or steps to that side of him on which the thing is.</summary>
    /// <param name="highest">What it speaks of is a head, and beside the player another one may be beneath it: so high it may rise.</param>
    private Vector2 PassBody(in CameraView view, Transform player, Vector2 window, Vector2 size, Vector2 at, float most, float highest = 0f)
    {
        float aspect = window.X / window.Y;
        Vector3 top = view.ToShare(player.Position + Vector3.UnitY * BodyHeight, aspect), feet = view.ToShare(player.Position, aspect);
        float high = (top.Y - feet.Y) * window.Y, middle = (top.X - 0.5f) * window.X, off = high * HalfBody / BodyHeight + size.X * 0.5f;
        if (top.Z <= 0f || MathF.Abs(at.X - middle) >= off || at.Y - size.Y * 0.5f > top.Y * window.Y || at.Y + size.Y * 0.5f < feet.Y * window.Y)
        {
            _side = 0f;
            return at;
        }

        if (top.Y * window.Y + size.Y * 0.5f + Gap is var above && above <= highest)
        {
            return at with { Y = above };
        }

        _side = _side != 0f && MathF.Abs(at.X - middle) < off * Undecided ? _side : at.X < middle ? -1f : 1f;
        _side = MathF.Abs(middle + _side * (off + Gap)) > most ? -_side : _side;
        return at with { X = middle + _side * (off + Gap) };
    }
}
