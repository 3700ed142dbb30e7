/*
 * Checks the texts and controls of the topmost screen and returns its complaints as sentences; an
 * empty list means that none was found. Read gathers the labels that can be seen, works out where
 * their letters stand, and tests them singly, then in pairs, then the screen's focus and way back.
 * The helpers climb from a component through the rectangles above it to find what clips, fades or
 * carries it. What belongs to the other language is read from the text tables once for each
 * language and kept for later calls.
 */
using System.Numerics;
using System.Text.RegularExpressions;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Engine.Localisation;

namespace Corvane.Play;

/// <summary>Reads the open screen like somebody strict: is a text cut, covered, missing or in the other language, and is it clear what keys act on and how one leaves?</summary>
internal static partial class Proofreader
{
    /// <summary>Letters may stand out of their place by so many units, and cover each other by this share.</summary>
    private const float Tolerance = 6f, Covered = 0.2f;

    /// <summary>What is paler than this isn't there yet, or no longer.</summary>
    private const float Seen = 0.3f;

    /// <summary>
    /// Keyed by the language being shown, and shared by all calls, since reading both tables each
    /// time would be slow work for the same result.
    /// </summary>
    private static readonly Dictionary<int, HashSet<string>> s_foreign = [];

    /// <summary>
    /// Text is without tags; whoever needs the tags must go back to the label's layout.
    /// </summary>
    private record struct Written(Label Label, Area Area, string Text);

    public static List<string> Read(Host host, bool hasKeys)
    {
        UserInterface user = host.Services.Resolve<UserInterface>()!;
        var faults = new List<string>();
        if (user.TopScreen is not { } screen)
        {
            return ["no screen is open"];
        }

        var labels = new List<Label>();
        screen.Object.GetAllBelow(labels);
        // Labels that are inactive, faded or empty once their tags are gone are dropped here, so
        // no later test sees them.
        List<Written> texts = [.. labels.Where(static label => label.IsActiveAndEnabled && AlphaOf(label) > Seen)
            .Select(static label => new Written(label, AreaOf(label), Plain(label.Layout.Text))).Where(static text => text.Text.Length > 0)];
        var window = new Area(0f, 0f, user.ScreenSize.X, user.ScreenSize.Y);
        HashSet<string> foreign = ForeignTo(host);
        foreach (Written text in texts)
        {
            (Area seen, bool isScrolled) = SeenOf(text.Label, text.Area);
            // Catches keys shown in place of their text: MENU_START matches, while MENU doesn't,
            // as at least one underscore is needed.
            if (text.Text.Contains("No translation found") || KeyPattern().IsMatch(text.Text))
            {
                faults.Add($"'{text.Text}' is no text");
            }
            else if (foreign.Contains(text.Text))
            {
                faults.Add($"'{text.Text}' is in the other language");
            }

            // Compares the unshortened width with the room between the paddings, with one unit to
            // spare: a label 200 wide with padding 8 may hold 185. Labels on buttons or in
            // scrolled lists are let off.
            if (text.Label is { Shortens: true, Wraps: false } && !isScrolled && text.Label.Object.GetAbove<Button>(true) == null && text.Label.Layout.NaturalWidth > text.Label.Rectangle.Width - 2f * text.Label.Padding + 1f)
            {
                faults.Add($"'{text.Text}' ({PathOf(text.Label)}) ends in dots");
            }

            // Compares areas: of 2000 square units at least 1940 must survive the clips and 1980
            // the window. The small slack absorbs rounding, and text in a list can be scrolled
            // into view.
            if (!isScrolled && (SizeOf(seen) < SizeOf(text.Area) * 0.97f || SizeOf(text.Area.Common(window)) < SizeOf(text.Area) * 0.99f))
            {
                faults.Add($"'{text.Text}' ({PathOf(text.Label)}) is cut off");
            }
            else if (PlateOf(text.Label) is { } plate && !isScrolled && (text.Area.Left < plate.Left - Tolerance || text.Area.Right > plate.Right + Tolerance))
            {
                faults.Add($"'{text.Text}' ({PathOf(text.Label)}) is wider than what it stands on");
            }
        }

        for (int i = 0; i < texts.Count; i++)
        {
            for (int k = i + 1; k < texts.Count; k++)
            {
                // Uses what the clips leave, so text that is scrolled out of a list doesn't
                // collide with text beside the list.
                Area a = SeenOf(texts[i].Label, texts[i].Area).Seen, b = SeenOf(texts[k].Label, texts[k].Area).Seen;
                // Measured against the smaller text, so a short word under a long line is found:
                // for 1000 and 4000 square units, more than 200 in common is a fault.
                if (SizeOf(a.Common(b)) > Covered * MathF.Min(SizeOf(a), SizeOf(b)))
                {
                    faults.Add($"'{texts[i].Text}' ({PathOf(texts[i].Label)}) and '{texts[k].Text}' ({PathOf(texts[k].Label)}) cover each other");
                }
            }
        }

        // With keys, a screen that takes focus needs it on something at least half of which is
        // visible inside both clips and window.
        if (hasKeys && screen.TakesFocus && (user.Focused is not { } focused || SizeOf(SeenOf(focused, focused.Rectangle.ScreenArea).Seen.Common(window)) < SizeOf(focused.Rectangle.ScreenArea) * 0.5f))
        {
            faults.Add("nothing that can be seen has the focus");
        }

        if (screen.Back is not { IsUsable: true })
        {
            faults.Add("there is no way back");
        }

        // Searches the raw text, because Plain strips tags and whatever is named inside them. A
        // label that meets both conditions counts once.
        int ways = texts.Count(static text => text.Label.Layout.Text.Contains("\"Cancel\"") || text.Label.Action == "Cancel");
        if (ways > 1)
        {
            faults.Add($"the way back stands there {ways} times");
        }

        return faults;
    }

    /// <summary>Where its letters stand, in interface units.</summary>
    private static Area AreaOf(Label label)
    {
        Area own = label.Rectangle.ScreenArea;
        Vector2 size = label.Rectangle.Size, share = label.Align.Share();
        // Screen units for each unit of the label's own size; the lower bound of 1 avoids dividing
        // by a width of zero.
        float scale = own.Width / MathF.Max(1f, size.X);
        float width = label.Layout.Width * scale, height = label.Layout.Height * scale, padding = label.Padding * scale;
        // Share deals out the room left over: at scale 1, a text 80 wide in a label of 200 with
        // padding 10 and a share of 0.5 starts at 10 + 100 * 0.5 = 60. If the text is too wide the
        // rest is negative, and the area sticks out of the label, which lets the tests above
        // notice it.
        return new Area(own.Left + padding + (own.Width - 2f * padding - width) * share.X, own.Bottom + (own.Height - height) * share.Y, width, height);
    }

    /// <summary>What is left of it inside everything that cuts, and whether the rest can be scrolled to.</summary>
    private static (Area Seen, bool IsScrolled) SeenOf(Component thing, Area area)
    {
        bool isScrolled = false;
        for (Rectangle? at = thing.Transform as Rectangle; at != null; at = at.Above)
        {
            // Starts at the thing itself and goes on to the top, so one list anywhere above is
            // enough.
            isScrolled |= at.Object.Get<ScrollList>() != null;
            if (at.Object.Get<Clip>() is { Enabled: true } clip)
            {
                Area room = at.ScreenArea;
                // The margins widen the clip's room on all sides when positive, and nested clips
                // narrow the area one after another.
                area = area.Common(new Area(room.Left - clip.Margin.Left, room.Bottom - clip.Margin.Bottom, room.Width + clip.Margin.Across, room.Height + clip.Margin.Upright));
            }
        }

        return (area, isScrolled);
    }

    /// <summary>The button, board or sheet that it is written on.</summary>
    private static Area? PlateOf(Label label)
    {
        // The nearest plate wins, the label's own object included; without any, the width test is
        // skipped.
        for (Rectangle? at = label.Rectangle; at != null; at = at.Above)
        {
            if (at.Object.Get<Plate>() != null)
            {
                return at.ScreenArea;
            }
        }

        return null;
    }

    private static float AlphaOf(Label label)
    {
        float alpha = label.Color.A;
        for (Rectangle? at = label.Rectangle; at != null; at = at.Above)
        {
            // Fading multiplies: an opaque label in two groups at 0.5 comes to 0.25, which is
            // below Seen, so it is passed over.
            alpha *= at.Object.Get<Corvane.Engine.Interface.Group>() is { Enabled: true } group ? group.Alpha : 1f;
        }

        return alpha;
    }

    /// <summary>What only the other language says.</summary>
    private static HashSet<string> ForeignTo(Host host)
    {
        int language = host.Texts.Language;
        if (!s_foreign.TryGetValue(language, out HashSet<string>? foreign))
        {
            HashSet<string> own = Sentences(language);
            // Works with exactly two languages, numbered 0 and 1. Texts that read the same in both
            // are taken out, or they would be reported in either.
            s_foreign[language] = foreign = [.. Sentences(1 - language).Where(text => !own.Contains(text))];
        }

        return foreign;

        // Goes through Plain like the labels, or the comparison would miss texts with tags. Texts
        // of one or two characters are ignored.
        HashSet<string> Sentences(int of) => [.. TextTable.Read(host.Assets.Folder, Texts.Languages[of], static _ => { }).Entries.Values.Select(static entry => Plain(entry.Text)).Where(static text => text.Length > 2)];
    }

    private static string Plain(string text) => TagPattern().Replace(text, "").Replace('\n', ' ').Trim();

    private static string PathOf(Component thing)
    {
        string path = thing.Name;
        // Leaves out the two outermost rectangles, which would only lengthen the message: a label
        // in Root/Screen/Panel/Row gives Panel/Row and its name.
        for (Rectangle? at = ((Rectangle)thing.Transform).Above; at?.Above?.Above != null; at = at.Above)
        {
            path = $"{at.Object.Name}/{path}";
        }

        return path;
    }

    private static float SizeOf(Area area) => area.Width * area.Height;

    [GeneratedRegex("<[^>]*>")]
    private static partial Regex TagPattern();

    [GeneratedRegex("^[A-Z0-9]+(_[A-Z0-9]+)+$")]
    private static partial Regex KeyPattern();
}
