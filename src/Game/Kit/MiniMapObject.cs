using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Kit.Decor;
using Corvane.Game.Town;
using Corvane.Game.UI.Map;

namespace Corvane.Game.Kit;

/// <summary>Something that both maps show. On the small one it keeps to the rim when it lies farther away.</summary>
public sealed class MiniMapObject : Component
{
    /// <summary>The player's arrow is a sign with a rim, everything else an icon on a disc.</summary>
    private const float SmallShare = 0.5f, RimShare = 0.07f, IconShare = 0.54f;

    /// <summary>In interface units.</summary>
    private const float TitleHeight = 28f, TitleGap = 4f;

    /// <summary>In the very north of the rim stands its letter.</summary>
    private const float NorthOfRim = 0.93f, NorthRoom = 20f;

    private static readonly Pin[] s_titleSides = [Pin.Bottom, Pin.Top, Pin.Right, Pin.Left];

    [Inject] private MiniMapManager _map = null!;

    private MiniMapManager? _miniMapService;
    private Rectangle? _smallIconRect, _largeIconRect, _title;
    private Pin _titleSide = Pin.Bottom;
    private float _titleWidth;

    /// <summary>A sign or an icon by its name.</summary>
    public string Icon { get; set; } = "";

    public Color IconColor { get; set; } = Color.White;

    /// <summary>The size on the large map; on the small one it is half of it.</summary>
    public float IconSize { get; set; } = 20f;

    /// <summary>What the large map writes below it: a place by its key.</summary>
    public string Title { get; set; } = "";

    public bool RotateWithObject { get; set; }

    /// <summary>Whether it stands over its place, so that the sign of that place is seen below it.</summary>
    public bool StandsAbove { get; set; }

    /// <summary>Whether the small map, which leads the way, leaves it out.</summary>
    public bool IsOnLargeOnly { get; set; }

    /// <summary>What is pressed on the large map; the player himself is no place.</summary>
    public Button? Sign { get; private set; }

    public void Initialize(MiniMapManager service)
    {
        _miniMapService = service;
        service.Add(this);
        CreateIcons();
    }

    protected override void OnWake()
    {
        Initialize(_map);
    }

    protected override void OnLateFrame()
    {
        CreateIcons();
        if (_miniMapService != null)
        {
            Update(_smallIconRect, _miniMapService.SmallMapIconContainer, true);
            Update(_largeIconRect, _miniMapService.LargeMapIconContainer, false);
        }
    }

    protected override void OnDisable()
    {
        Hide(_smallIconRect);
        Hide(_largeIconRect);
    }

    protected override void OnDestroy()
    {
        _miniMapService?.Remove(this);
        Remove(_smallIconRect);
        Remove(_largeIconRect);
    }

    /// <summary>Nobody moves the icon of something that is switched off; it would stay beside the player wherever he went.</summary>
    private static void Hide(Rectangle? icon)
    {
        if (icon is { Object.IsDestroyed: false })
        {
            icon.Object.SetActive(false);
        }
    }

    private static void Remove(Rectangle? icon)
    {
        if (icon is { Object.IsDestroyed: false })
        {
            icon.Object.Destroy();
        }
    }

    private void CreateIcons()
    {
        if (Icon.Length > 0)
        {
            _smallIconRect ??= IsOnLargeOnly ? null : CreateSingleIcon(_miniMapService?.SmallMapIconContainer, SmallShare);
            _largeIconRect ??= CreateSingleIcon(_miniMapService?.LargeMapIconContainer, 1f);
        }
    }

    private Rectangle? CreateSingleIcon(Rectangle? container, float share)
    {
        if (container == null)
        {
            return null;
        }

        float size = IconSize * share;
        Rectangle icon = container.Add($"{Name} on the map").Put(Pin.Center, 0f, 0f, size, size);
        if (RotateWithObject)
        {
            Emblem sign = icon.Object.Add<Emblem>();
            (sign.Sign, sign.Color, sign.Rim, sign.RimColor) = (Icon, IconColor, size * RimShare, Palette.Sticker);
            return icon;
        }

        Image disc = icon.Object.Add<Image>();
        (disc.Color, disc.Corner, disc.TakesClicks, disc.Outline, disc.OutlineColor) = (IconColor, size * 0.5f, false, size * RimShare, Palette.Sticker);
        Label label = icon.AddText(TextStyle.Body, Tone.Ink, $"<sprite name=\"{Icon}\">");
        (label.Size, label.Align) = (size * IconShare, Pin.Center);
        if (container == _miniMapService?.LargeMapIconContainer)
        {
            disc.TakesClicks = true;
            Sign = icon.Object.Add<Button>();
        }

        if (Title.Length > 0 && container == _miniMapService?.LargeMapIconContainer)
        {
            Rectangle tag = _title = icon.Add("Title").Put(Pin.Bottom, 0f, -TitleHeight - TitleGap, size, TitleHeight);
            tag.FitsWidth = true;
            tag.Object.Add<Surface>().Kind = SurfaceKind.Tag;
            Label title = tag.Object.Add<Label>();
            (title.Style, title.Tone, title.Align, title.Padding) = (TextStyle.SmallNumber, Tone.Ink, Pin.Center, 9f);
            if (Host.Texts.Has(Title, PlaceNames.Table))
            {
                title.Bind(Title, PlaceNames.Table);
            }
            else
            {
                title.Text = Title;
            }
        }

        return icon;
    }

    private void Update(Rectangle? icon, Rectangle? container, bool staysInside)
    {
        if (icon == null || container == null || !container.Object.IsActive)
        {
            return;
        }

        bool isOnMap = _miniMapService!.IsOnMap(Transform.Position);
        if (icon.Object.ActiveSelf != isOnMap)
        {
            icon.Object.SetActive(isOnMap);
        }

        if (!isOnMap)
        {
            return;
        }

        Vector2 place = _miniMapService.GetIconPosition(Transform.Position, container);
        float turn = RotateWithObject ? -Transform.Yaw : 0f;
        if (staysInside)
        {
            // The window is round: what lies outside goes to the rim, in its own direction.
            Vector2 half = _miniMapService.SmallMapMaskSize * 0.5f;
            float away = (place / half).Length();
            if (away > 1f)
            {
                Vector2 direction = place / half / away;
                place = direction * (half - new Vector2(IconSize * 0.5f + (direction.Y > NorthOfRim ? NorthRoom : 0f)));
                turn = RotateWithObject ? MathF.Atan2(place.Y, place.X) * Maths.RadiansToDegrees - 90f : 0f;
            }
        }

        if (RotateWithObject && container.Children[^1] != icon)
        {
            // Nothing may cover where one is.
            icon.SiblingIndex = int.MaxValue;
        }

        if (StandsAbove && icon.SiblingIndex < container.ChildCount - 2)
        {
            // Only the player stands before it.
            icon.SiblingIndex = container.ChildCount - 2;
        }

        icon.Offset = !staysInside && StandsAbove ? place + new Vector2(0f, IconSize) : place;
        icon.LocalRotation = Maths.Turn(0f, 0f, turn);
        if (!staysInside && _title != null)
        {
            PlaceTitle(_title, icon, container);
        }
    }

    /// <summary>Below its icon, or on the side where it is cut off by the map's edge, other icons and names least.</summary>
    private void PlaceTitle(Rectangle title, Rectangle icon, Rectangle container)
    {
        const float Outside = 4f, Settled = 60f;
        Area map = container.ScreenArea, own = icon.ScreenArea;
        float scale = map.Width / MathF.Max(1f, container.Width);
        Vector2 size = new Vector2(title.Width, TitleHeight) * scale;
        Span<Area> names = stackalloc Area[s_titleSides.Length];
        Span<float> hidden = stackalloc float[s_titleSides.Length];
        for (int side = 0; side < names.Length; side++)
        {
            names[side] = Beside(own, size, TitleGap * scale, s_titleSides[side]);
            hidden[side] = Outside * (SizeOf(names[side]) - SizeOf(names[side].Common(map))) - (s_titleSides[side] == _titleSide ? Settled : 0f);
        }

        for (int i = 0; i < container.Children.Count; i++)
        {
            if (container.Children[i] != icon && container.Children[i] is Rectangle { Object.ActiveSelf: true } other)
            {
                Hide(names, hidden, other.ScreenArea);
                if (other.Find("Title") is Rectangle written)
                {
                    Hide(names, hidden, written.ScreenArea);
                }
            }
        }

        int least = 0;
        for (int side = 1; side < hidden.Length; side++)
        {
            least = hidden[side] < hidden[least] ? side : least;
        }

        Pin best = s_titleSides[least];

        // In another language it is longer or shorter.
        if (best != _titleSide || title.Width != _titleWidth)
        {
            (_titleSide, _titleWidth) = (best, title.Width);
            bool isAside = best is Pin.Left or Pin.Right;
            title.Put(best, isAside ? -title.Width - TitleGap : 0f, isAside ? 0f : -TitleHeight - TitleGap, title.Width, TitleHeight);
        }
    }

    /// <summary>Adds to each name how much of it something covers.</summary>
    private static void Hide(ReadOnlySpan<Area> names, Span<float> hidden, Area cover)
    {
        for (int side = 0; side < names.Length; side++)
        {
            hidden[side] += SizeOf(names[side].Common(cover));
        }
    }

    private static float SizeOf(Area area) => area.Width * area.Height;

    private static Area Beside(Area icon, Vector2 size, float gap, Pin side) => side switch
    {
        Pin.Bottom => new Area(icon.Center.X - size.X * 0.5f, icon.Bottom - gap - size.Y, size.X, size.Y),
        Pin.Top => new Area(icon.Center.X - size.X * 0.5f, icon.Top + gap, size.X, size.Y),
        Pin.Left => new Area(icon.Left - gap - size.X, icon.Center.Y - size.Y * 0.5f, size.X, size.Y),
        _ => new Area(icon.Right + gap, icon.Center.Y - size.Y * 0.5f, size.X, size.Y),
    };
}
