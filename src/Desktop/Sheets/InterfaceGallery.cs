/*
 * Builds a page of widgets, with a row for each kind and a column for each state, and can open it
 * in a window. Build lays out heading, language buttons and column names, then calls Line once for
 * each kind of widget with a function that makes one of them. Line places eight of them, forces
 * their look and moves the running top down. A click on a language tears the page down and builds
 * it again, as some texts and choices are read while building.
 */
using System.Globalization;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Engine.Localisation;
using Corvane.Game.Kit.Style;
using Corvane.Game.Start;

namespace Corvane.Desktop.Sheets;

/// <summary>A page that shows each widget in each of its states.</summary>
internal static class InterfaceGallery
{
    /// <summary>
    /// The eighth column starts at 214 + 7 * 213 = 1705 and ends at 1885, inside the page of 1920.
    /// </summary>
    private const float FirstColumn = 214f;
    private const float ColumnStep = 213f;
    private const float Width = 180f;

    /// <summary>
    /// Keys are more than captions: focus has no state of its own here, so its column has Normal
    /// and Line knows it by its key.
    /// </summary>
    private static readonly (string Key, ControlState State)[] s_columns =
    [
        ("GALLERY_NORMAL", ControlState.Normal), ("GALLERY_HOVER", ControlState.Hover), ("GALLERY_FOCUS", ControlState.Normal), ("GALLERY_PRESSED", ControlState.Pressed),
        ("GALLERY_CHOSEN", ControlState.Chosen), ("GALLERY_DISABLED", ControlState.Disabled), ("GALLERY_LOCKED", ControlState.Locked), ("GALLERY_NEW", ControlState.New),
    ];

    /// <summary>What the kerb around a focus takes above and below a control.</summary>
    private const float FrameRoom = 18.5f;
    private const float FirstLine = 150f;

    /// <summary>The tool <c>--dev --gallery</c>: the page in a window, to be tried with mouse, keys and gamepad.</summary>
    public static int Run(IReadOnlyList<string> arguments)
    {
        string saves = Directory.CreateTempSubdirectory("corvane-gallery-").FullName;
        // Window and host are both closed at the end of this block, before their saves folder is
        // deleted.
        using (Host host = CorvaneGame.Create(saves, true))
        using (var window = new GameWindow(host, host.Devices))
        {
            Build(host.World);
            // The optional argument is read with a decimal point whatever the system's culture;
            // without it the window gets null.
            window.Run(arguments.Count > 0 ? double.Parse(arguments[0], CultureInfo.InvariantCulture) : null);
        }

        Directory.Delete(saves, true);
        return 0;
    }

    public static void Build(World world)
    {
        // The canvas is found again by this name when it has to be destroyed, so a new name has to
        // be changed there too.
        Rectangle canvas = world.AddCanvas("Gallery", CanvasOrder.Screens);
        canvas.Object.Add<Screen>();
        canvas.AddSurface(SurfaceKind.Board).Fill(new Edges(-20f));
        Rectangle page = canvas.Add("Page").Put(Pin.Center, 0f, 0f, 1920f, 1080f);
        HeadingStroke heading = page.Add<HeadingStroke>("Heading");
        heading.Stroke = page.AddSurface(SurfaceKind.Stroke).Put(-10f, 8f, 970f, 94f);
        heading.Text = page.AddLabel(TextStyle.Heading, Tone.Ink, "GALLERY_TITLE").Put(56f, 28f, 1200f, 62f);
        for (int i = 0; i < Texts.Languages.Count; i++)
        {
            // The click runs long after the loop, when the shared i would already equal the count
            // of languages; this copy keeps the button's own number.
            int language = i;
            Button choice = page.AddControl<Button>(Look.Choice, Texts.Languages[i]).Put(1490f + i * 190f, 24f, 180f, 54f);
            choice.AddCaption(i == 0 ? "SETTINGS_LANG_ENGLISH" : "SETTINGS_LANG_INDONESIA");
            choice.IsChosen = world.Host.Texts.Language == i;
            // The order matters: the language is set first because Build reads it, and the old
            // canvas goes before a second one of the same name exists.
            choice.Clicked.Add(() =>
            {
                world.Host.Texts.SetLanguage(language);
                page.Object.World.FindByName("Gallery")!.Destroy();
                Build(world);
            });
        }

        for (int i = 0; i < s_columns.Length; i++)
        {
            Label name = page.AddLabel(TextStyle.SmallName, Tone.Yellow, s_columns[i].Key).Put(FirstColumn + i * ColumnStep, 112f, Width, 34f);
            name.Align = Pin.Center;
        }

        // Nine rows take 586 units of widgets and 9 * 37 of room for focus, so they end at 1069 of
        // 1080. A further row needs room made for it.
        float top = FirstLine;
        Line(page, "GALLERY_MAIN", ref top, 66f, (at, state) => at.AddButton(Look.Main, state == ControlState.Chosen ? "GALLERY_BOUGHT" : "GALLERY_BUY"));
        Line(page, "GALLERY_OTHER", ref top, 66f, (at, _) => at.AddButton(Look.Plain, "GALLERY_NOT_NOW"));
        Line(page, "GALLERY_TAB", ref top, 54f, (at, _) =>
        {
            // The strip runs from 52 to 57 and the tab from 0 to 54, so they overlap by 2 units.
            at.AddSurface(SurfaceKind.Tag).Put(6f, 52f, Width - 12f, 5f).Color = Palette.Yellow;
            return at.AddButton(Look.Tab, "GALLERY_GEAR").Put(12f, 0f, Width - 24f, 54f);
        });
        Line(page, "GALLERY_ROW", ref top, 76f, (at, _) => at.AddRow("GALLERY_NOODLES", "GALLERY_AWAY", 18f));
        Line(page, "GALLERY_SLOT", ref top, 110f, (at, _) => at.AddSlot("jamu", 3).Put(35f, 0f, 110f, 110f));
        // On for hover, pressed, chosen, locked and new. The focus column is off, since its state
        // is Normal.
        Line(page, "GALLERY_SWITCH", ref top, 46f, (at, state) => at.AddSwitch("Switch", state is not (ControlState.Normal or ControlState.Disabled)).Put(0f, 0f, 136f, 46f));
        Line(page, "GALLERY_SLIDER", ref top, 56f, (at, _) => at.AddSlider("Slider", 0f, 1f, 0.6f));
        Line(page, "GALLERY_ANSWER", ref top, 56f, (at, _) => at.AddButton(Look.Answer, "GALLERY_SAW_IT"));
        Line(page, "GALLERY_FIELD", ref top, 56f, (at, state) =>
        {
            TextInput field = at.AddField("Field", world.Host.Texts.Get("GALLERY_CODE"));
            field.SetSilently(state is ControlState.Chosen or ControlState.New ? "WARUNG" : "");
            return field;
        });
    }

    /// <summary>
    /// Adds one row and moves top to the next. From 150 with a height of 66, the controls start at
    /// 168.5, the label centres on 201.5 and the next row begins at 253.
    /// </summary>
    private static void Line(Rectangle page, string key, ref float top, float height, Func<Rectangle, ControlState, Control> make)
    {
        float middle = top + FrameRoom + height * 0.5f;
        page.AddLabel(TextStyle.Small, Tone.Mute, key).Put(56f, middle - 20f, 150f, 40f);
        for (int i = 0; i < s_columns.Length; i++)
        {
            (string column, ControlState state) = s_columns[i];
            Rectangle place = page.Add(column).Put(FirstColumn + i * ColumnStep, top + FrameRoom, Width, height);
            Control control = make(place, state);
            // A locked control stays interactable and gets a reason instead; only the disabled
            // column is switched off.
            control.Interactable = state != ControlState.Disabled;
            control.LockReason = state == ControlState.Locked ? page.Object.World.Host.Texts.Get("GALLERY_RANK") : null;

            // The first column is there to be used; the others hold still.
            Plate plate = control.Object.Get<Plate>()!;
            plate.Shown = i == 0 ? null : state;
            plate.ShowsFocus = column == "GALLERY_FOCUS";
        }

        top += height + 2f * FrameRoom;
    }
}
