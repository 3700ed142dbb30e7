using System.Numerics;
using Corvane.Engine.Content;
using Corvane.Engine.Localisation;

namespace Corvane.Engine.Interface;

/// <summary>A text on its rectangle, typed in or taken from a table of texts.</summary>
public sealed class Label : Graphic, IMeasured
{
    /// <summary>Texts up to this size follow the player's wish for larger ones.</summary>
    private const float LargestGrown = 34f;

    private readonly TextLayout _layout = new();
    private string _text = "";
    private string _shown = "";
    private string _action = "";
    private string _leftOut = "";
    private float _padding;
    private TextSettings _settings = InterfaceStyle.Current.TextOf(TextStyle.Body);
    private TextStyle _style;
    private Tone _tone;
    private string _key = "";
    private string _table = "UI";
    private object?[] _values = [];

    private Plate? _plate;
    private TextLayout? _reason;

    public Label() => Color = InterfaceStyle.Current.ColorOf(Tone.Paper);

    /// <summary>The action whose key stands behind the text.</summary>
    public string Action
    {
        get => _action;
        set
        {
            _action = value;
            ReadText();
        }
    }

    /// <summary>The action whose key the text doesn't name just now, nor what it does.</summary>
    public string LeftOut
    {
        get => _leftOut;
        set
        {
            if (_leftOut != value)
            {
                _leftOut = value;
                ReadText();
            }
        }
    }

    public string Text
    {
        get => _text;
        set
        {
            _key = "";
            SetText(value);
        }
    }

    public TextStyle Style
    {
        get => _style;
        set
        {
            _style = value;
            TextSettings look = InterfaceStyle.Current.TextOf(value);
            Change(_settings with { Face = look.Face, Size = look.Size, LineHeight = look.LineHeight });
        }
    }

    /// <summary>What its colour says; <see cref="Graphic.Color"/> can take any other.</summary>
    public Tone Tone
    {
        get => _tone;
        set
        {
            _tone = value;
            if (value is not (Tone.OnPlate or Tone.OnPlateSecond))
            {
                Color = InterfaceStyle.Current.ColorOf(value);
            }
        }
    }

    public TextFace Face
    {
        get => _settings.Face;
        set => Change(_settings with { Face = value });
    }

    public float Size
    {
        get => _settings.Size;
        set => Change(_settings with { Size = value, LineHeight = value * _settings.LineHeight / _settings.Size });
    }

    public float LineHeight
    {
        get => _settings.LineHeight;
        set => Change(_settings with { LineHeight = value });
    }

    public Pin Align
    {
        get => _settings.Align;
        set => Change(_settings with { Align = value });
    }

    public bool Wraps
    {
        get => _settings.Wraps;
        set => Change(_settings with { Wraps = value });
    }

    /// <summary>Whether what has no room ends in three dots.</summary>
    public bool Shortens
    {
        get => _settings.Shortens;
        set => Change(_settings with { Shortens = value });
    }

    /// <summary>Whether tags are shown as typed.</summary>
    public bool IsPlain
    {
        get => _settings.IsPlain;
        set => Change(_settings with { IsPlain = value });
    }

    /// <summary>Room on both sides of the text.</summary>
    public float Padding
    {
        get => _padding;
        set
        {
            _padding = value;
            ReshapeFitting();
        }
    }

    public float Spacing
    {
        get => _settings.Spacing;
        set => Change(_settings with { Spacing = value });
    }

    /// <summary>How many letters are seen. The text stands as if all were there, so no word jumps while it is typed.</summary>
    public int VisibleLetters { get; set; } = int.MaxValue;

    public int LetterCount => Laid.LetterCount;

    /// <summary>A soft shadow behind a text that stands on nothing but the world.</summary>
    public float Glow { get; set; }

    /// <summary>Dark depth behind lettering, in units; 0 for none.</summary>
    public float Depth { get; set; }

    public Color DepthColor { get; set; } = InterfaceStyle.Current.ColorOf(Tone.Ink);

    /// <summary>A rim around lettering.</summary>
    public float Rim { get; set; }

    public Color RimColor { get; set; } = InterfaceStyle.Current.ColorOf(Tone.Sticker);

    /// <summary>The lower colour of a gradient in lettering.</summary>
    public Color? Lower { get; set; }

    /// <summary>How far it leans, as a share of its height.</summary>
    public float Lean { get; set; }

    /// <summary>The entry that the text is taken from; it follows the language.</summary>
    [TextKey("UI")]
    public string Key
    {
        get => _key;
        set => Bind(value, _table, _values);
    }

    /// <summary>Takes the text from a table and follows the language. Values fill the places in braces by their number, or by name.</summary>
    public void Bind(string key, string table = "UI", params object?[] values)
    {
        _key = key;
        _table = table;
        _values = values;
        FollowLanguage();
    }

    /// <summary>Changes one of the named values of a bound text.</summary>
    public void SetValue(string name, object? value)
    {
        var named = new TextValue(name, value);
        int at = Array.FindIndex(_values, other => other is TextValue known && known.Name == name);
        if (at >= 0 && named.Equals(_values[at]))
        {
            return;
        }

        _values = at >= 0 ? [.. _values[..at], named, .. _values[(at + 1)..]] : [.. _values, named];
        FollowLanguage();
    }

    public float ContentWidth => MathF.Ceiling(Laid.NaturalWidth) + 2f * _padding;

    public float ContentHeight(float width) => Laid.HeightAt(width - 2f * _padding);

    /// <summary>The text with every letter in its place.</summary>
    public TextLayout Layout
    {
        get
        {
            TextLayout laid = Laid;
            Vector2 size = Rectangle.Size;
            laid.Arrange(size.X - 2f * _padding, size.Y);
            return laid;
        }
    }

    protected internal override void Draw(Painter painter)
    {
        TextLayout text = Layout;
        Color color = _tone is Tone.OnPlate or Tone.OnPlateSecond && (_plate ??= Object.GetAbove<Plate>(true)) is { } plate
            ? plate.Painted.TextColor(_tone == Tone.OnPlateSecond).WithAlpha(Color.A)
            : Color;
        string sign = _plate?.Painted.SignOf(_tone == Tone.OnPlateSecond) ?? "";
        if ((text.LetterCount == 0 && sign.Length == 0) || color.A <= 0f || Interface is not { } user)
        {
            return;
        }

        Area area = Rectangle.Area.Inside(new Edges(_padding, 0f));
        float rest = area.Height - text.Height;
        var at = new Vector2(area.Left, area.Top - rest * (1f - _settings.Align.Share().Y));
        if (sign.Length > 0)
        {
            if (_tone == Tone.OnPlateSecond)
            {
                DrawReason(painter, area);
                return;
            }

            // The sign stands before the text, and both lie where the text alone would.
            float room = _settings.Size * 1.05f;
            at.X += room * (1f - _settings.Align.Share().X);
            painter.Icon(user.Icon(sign), new Vector2(at.X + StartOf(text) - room * 0.55f, at.Y - text.Height * 0.5f), _settings.Size * 0.82f, color);
        }

        if (Lean != 0f)
        {
            painter.Lean(Lean, area.Center.Y);
        }

        bool isLight = color.R + color.G + color.B > 1.2f;
        bool isLettering = _settings.Face == TextFace.Lettering;
        if (Glow > 0f && isLight && !isLettering)
        {
            DrawShade(painter, text, at);
        }

        ref Shape shape = ref painter.Text(text, at, color, Lower ?? color, VisibleLetters);
        shape.First = new Vector4(isLight && isLettering ? Glow : 0f, Rim, Depth, 0f);
        shape.Line = Rim > 0f ? painter.Pack(RimColor) : 0u;
        shape.Behind = Depth > 0f ? painter.Pack(DepthColor) : isLight && Glow > 0f ? painter.Pack(InterfaceStyle.Current.ColorOf(Tone.Ink).WithAlpha(0.36f * Glow)) : 0u;
        DrawStrikes(painter, text, at, color);
        foreach (ref readonly InlinePicture inline in text.Inlines)
        {
            if (inline.Letter < VisibleLetters)
            {
                var middle = new Vector2(at.X + inline.X + inline.Width * 0.5f, at.Y - inline.Middle);
                user.DrawInline(painter, inline, middle, inline.Color == 0 ? color : Color.FromPacked(inline.Color).WithAlpha(color.A));
            }
        }
    }

    private TextLayout Laid
    {
        get
        {
            if (Interface is { } user)
            {
                _layout.Set(user.Fonts, user, _shown, Enlarged(user.TextSize));
            }

            return _layout;
        }
    }

    /// <summary>Headings are large enough for everybody.</summary>
    private TextSettings Enlarged(float by) => by == 1f || _settings.Size > LargestGrown ? _settings : _settings with { Size = _settings.Size * by, LineHeight = _settings.LineHeight * by };

    /// <summary>A soft cloud and a small drop shadow, so that the text can be read before any sky.</summary>
    private void DrawShade(Painter painter, TextLayout text, Vector2 at)
    {
        float size = _settings.Size;
        float start = (Rectangle.Width - 2f * _padding - text.Width) * _settings.Align.Share().X;
        var area = new Area(at.X + start, at.Y - text.Height, text.Width, text.Height);
        painter.Shadow(area.Grow(size * 0.1f), size * 0.5f, size * 1.5f, InterfaceStyle.Current.ColorOf(Tone.Ink).WithAlpha(0.30f * Glow * Color.A));
        Color shade = InterfaceStyle.Current.ColorOf(Tone.Ink).WithAlpha(0.62f * Glow * Color.A);
        painter.Text(text, at - new Vector2(0f, 2.2f), shade, shade, VisibleLetters).Second.Y = 1f;
    }

    /// <summary>Why the control it stands on is locked, instead of the usual second line.</summary>
    private void DrawReason(Painter painter, Area area)
    {
        _reason ??= new TextLayout();
        _reason.Set(Interface!.Fonts, Interface, _plate!.LockReason, _settings with { Align = Pin.Left, Shortens = true });
        float room = _settings.Size * 1.1f;
        _reason.Arrange(area.Width - room, area.Height);
        var middle = new Vector2(area.Left + room * 0.4f, area.Center.Y);
        painter.Icon(Interface.Icon("lock"), middle, _settings.Size * 0.78f, InterfaceStyle.Current.ColorOf(Tone.Warning));
        painter.Text(_reason, new Vector2(area.Left + room, area.Center.Y + _reason.Height * 0.5f), InterfaceStyle.Current.ColorOf(Tone.Warning), InterfaceStyle.Current.ColorOf(Tone.Warning));
    }

    private static float StartOf(TextLayout text) => text.Letters.Length > 0 ? text.Letters[0].X : 0f;

    private void DrawStrikes(Painter painter, TextLayout text, Vector2 at, Color color)
    {
        int letter = 0;
        while (text.NextStrike(ref letter, out float from, out float to, out float baseline, out float size))
        {
            painter.Box(new Area(at.X + from - 2f, at.Y - baseline + size * 0.26f, to - from + 4f, MathF.Max(2f, size * 0.08f)), color);
        }
    }

    /// <summary>Looks a bound text up again.</summary>
    internal void FollowLanguage()
    {
        if (_key.Length > 0 && Interface is { } user)
        {
            SetText(user.Find(_table, _key, _values));
        }
    }

    /// <summary>Measures its pictures again: keys look different on another device.</summary>
    internal void RefreshPictures()
    {
        if (_layout.InlineCount > 0)
        {
            _layout.Refresh();
            ReshapeFitting();
        }
    }

    /// <summary>The player wants other sizes.</summary>
    internal void FollowSize() => ReshapeFitting();

    protected internal override void OnAttached() => FollowLanguage();

    private void SetText(string? text)
    {
        text ??= "";
        if (_text != text)
        {
            _text = text;
            ReadText();
        }
    }

    /// <summary>Signs are lettered in capitals; what stands in tags stays as it is.</summary>
    private static string Capitals(string text)
    {
        if (!text.Contains('<'))
        {
            return text.ToUpperInvariant();
        }

        bool isTag = false;
        return string.Concat(text.Select(letter =>
        {
            isTag = letter == '<' || (isTag && letter != '>');
            return isTag ? letter : char.ToUpperInvariant(letter);
        }));
    }

    private void ReadText()
    {
        _shown = _settings.Face == TextFace.Lettering ? Capitals(_text) : _text;
        if (_leftOut.Length > 0 && _shown.IndexOf($"<sprite name=\"{_leftOut}\">", StringComparison.Ordinal) is >= 0 and var key)
        {
            int next = _shown.IndexOf("<sprite", key + 1, StringComparison.Ordinal);
            _shown = next < 0 ? _shown[..key].TrimEnd() : _shown.Remove(key, next - key);
        }

        _shown = _action.Length > 0 && _action != _leftOut ? $"{_shown}  <sprite name=\"{_action}\">" : _shown;
        ReshapeFitting();
    }

    private void Change(TextSettings settings)
    {
        if (_settings != settings)
        {
            _settings = settings;
            ReadText();
        }
    }

    private void ReshapeFitting()
    {
        if (Interface != null && (Rectangle.FitsWidth || Rectangle.FitsHeight))
        {
            Rectangle.Reshape();
        }
    }
}
