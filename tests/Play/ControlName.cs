using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Play;

/// <summary>Finds what a script clicks: a control by its object's name, or by the text that stands on it.</summary>
internal static class ControlName
{
    /// <summary>Whether the player could click it now.</summary>
    public static bool IsSeen(Host host, string name)
    {
        UserInterface user = host.Services.Resolve<UserInterface>()!;
        var controls = new List<Control>();
        host.World.FindAll(controls);
        return controls.Exists(control => (control.Name == name || ReadsAs(control, name)) && IsMet(user, control));
    }

    /// <summary>Where to click, in interface units. It fails when the player couldn't do it either.</summary>
    public static Vector2 Find(Host host, string name)
    {
        UserInterface user = host.Services.Resolve<UserInterface>()!;
        var controls = new List<Control>();
        host.World.FindAll(controls);
        List<Control> named = controls.FindAll(control => control.Name == name || ReadsAs(control, name));
        if (named.Count == 0)
        {
            IEnumerable<string> there = controls.Where(control => IsMet(user, control)).Select(control => control.Name).Distinct();
            throw new InvalidOperationException($"nothing here is called '{name}'; there are: {string.Join(", ", there)}");
        }

        Control found = named.Find(control => IsMet(user, control))
            ?? throw new InvalidOperationException($"'{name}' is covered or out of sight");
        return found.Rectangle.ScreenArea.Center;
    }

    /// <summary>What keys can go to, also while a list has it out of sight.</summary>
    public static Control FindControl(Host host, string name)
    {
        var controls = new List<Control>();
        host.Services.Resolve<UserInterface>()!.TopScreen?.Object.GetAllBelow(controls);
        return controls.Find(control => control.CanFocus && (control.Name == name || ReadsAs(control, name)))
            ?? throw new InvalidOperationException($"nothing here is called '{name}'; there are: {string.Join(", ", controls.Where(static control => control.CanFocus).Select(static control => control.Name).Distinct())}");
    }

    private static bool ReadsAs(Control control, string text)
    {
        var labels = new List<Label>();
        control.Object.GetAllBelow(labels);
        return labels.Exists(label => string.Equals(label.Text, text, StringComparison.OrdinalIgnoreCase));
    }

    /// <summary>Whether a click on its middle reaches it.</summary>
    private static bool IsMet(UserInterface user, Control control)
    {
        for (Rectangle? at = user.Hit(control.Rectangle.ScreenArea.Center); at != null; at = at.Above)
        {
            if (at == control.Rectangle)
            {
                return true;
            }
        }

        return false;
    }
}
