using System.Globalization;
using System.Numerics;
using Corvane.Engine.Input;

namespace Corvane.Engine.Interface;

public sealed partial class UserInterface
{
    private readonly List<Label> _labels = [];

    /// <summary>Puts all bound texts into the language that is spoken now.</summary>
    private void ChangeLanguage(int language)
    {
        Stickers.Forget();
        _labels.Clear();
        _host.World.FindAll(_labels, true);
        foreach (Label label in _labels)
        {
            label.FollowLanguage();
        }
    }

    /// <summary>One of the interface's own texts; the given one where the table has none.</summary>
    public string Text(string key, string otherwise) => _host.Texts.Get(key, fallback: otherwise);

    internal string Find(string table, string key, IReadOnlyList<object?> values)
    {
        if (_host.Texts.Has(key, table))
        {
            return _host.Texts.Get(key, table, values);
        }

        TellMissing($"There is no text '{key}' in '{table}'.");
        return _host.Options.IsDeveloper ? $"‹{key}›" : "";
    }

    /// <summary>The room of a picture between letters: a drawn thing, an icon, or the key of an action.</summary>
    public float InlineWidth(string name, float size)
    {
        if (KeyName(name) is { } key)
        {
            return Keys.Width(key, size * 1.35f) + size * 0.1f;
        }

        return Pictures.Find(InlineName(name)) is { } picture ? size * 1.25f * picture.Width / picture.Height
            : Fonts.Sign(InlineName(name)) > 0 ? size
            : Fonts.Icon(name) is > 0 and var icon ? Fonts[TextFace.Icons].Advance(icon) * size
            : 0f;
    }

    /// <summary>The number of an icon by its name in the icon font.</summary>
    public int Icon(string name)
    {
        int icon = Fonts.Icon(name);
        if (icon == 0 && name.Length > 0)
        {
            TellMissing($"There is no icon '{name}'.");
        }

        return icon;
    }

    internal void DrawInline(Painter painter, in InlinePicture inline, Vector2 middle, Color tint)
    {
        if (KeyName(inline.Name) is { } key)
        {
            Keys.Draw(painter, key, middle, inline.Size * 1.35f);
        }
        else if (Pictures.Find(InlineName(inline.Name)) is { } picture)
        {
            float height = inline.Size * 1.25f;
            painter.Picture(picture, new Area(middle.X - inline.Width * 0.5f, middle.Y - height * 0.5f, inline.Width, height), Color.White.WithAlpha(tint.A), new Vector4(0f, 0f, 1f, 1f));
        }
        else if (Fonts.Sign(InlineName(inline.Name)) is > 0 and var sign)
        {
            painter.Sign(sign, middle, inline.Size, tint, tint);
        }
        else if (Fonts.Icon(inline.Name) is > 0 and var icon)
        {
            painter.Icon(icon, middle, inline.Size, tint);
        }
        else if (_host.Options.IsDeveloper)
        {
            painter.Box(new Area(middle.X - inline.Size * 0.4f, middle.Y - inline.Size * 0.4f, inline.Size * 0.8f, inline.Size * 0.8f), InterfaceStyle.Current.ColorOf(Tone.Worse), 3f);
        }
    }

    /// <summary>What stands on the key or button of an action, on the device that is used now.</summary>
    public string? KeyName(string action) => action switch
    {
        _ when Actions.IsTouchForced && (action is "UpDown" or "LeftRight" || Actions.Find(action) != null) => KeyCaps.Finger,
        "UpDown" => Actions.Scheme == InputScheme.Gamepad ? "Pad ↑↓" : "↑↓",
        "LeftRight" => Actions.Scheme == InputScheme.Gamepad ? "Pad ←→" : "←→",
        "Slow" when Actions.Scheme == InputScheme.KeyboardMouse && Actions.Find("Move")?.Binding.Slow is { } slow and not Key.None => KeyNames.Of(slow),
        "Slow" => KeyOf("Move"),
        _ => KeyOf(action),
    };

    private string? KeyOf(string action) => Actions.Find(action) is not { } found ? null
        : found.Binding.Directions.Length >= 4 && Actions.Scheme == InputScheme.KeyboardMouse ? found.Binding.DirectionNames
        : Actions.ButtonOf(found) is { } button ? KeyNames.Of(button)
        : found.Binding.IsRightStick is { } isRight ? isRight ? "Pad RS" : "Pad LS"
        : null;

    /// <summary>Lays out texts again whose keys look different now.</summary>
    private void RefreshKeys()
    {
        _labels.Clear();
        _host.World.FindAll(_labels, true);
        foreach (Label label in _labels)
        {
            label.RefreshPictures();
        }
    }

    /// <summary>The pictures that texts of the game name.</summary>
    private static string InlineName(string name) => name switch
    {
        "Money" => "coin",
        "Gem" => "gem",
        "Critical" => "burst",
        _ => name,
    };

    /// <summary>A number with a fraction, as the language writes it: "0.0" for one place, "0.#" for one where it needs it.</summary>
    public string Number(double number, string format) => number.ToString(format, CultureInfo.InvariantCulture).Replace(".", Text("DECIMAL_POINT", "."), StringComparison.Ordinal);

    /// <summary>A number as the language writes it.</summary>
    public string Number(long number)
    {
        string text = number.ToString("N0", CultureInfo.InvariantCulture);
        return Text("NUMBER_SEPARATOR", ",") is { Length: 1 } own and not "," ? text.Replace(",", own, StringComparison.Ordinal) : text;
    }
}
