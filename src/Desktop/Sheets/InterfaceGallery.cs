using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Desktop.Sheets;

/// <summary>A page that shows each widget in each of its states.</summary>
internal static class InterfaceGallery
{
    private const float FirstColumn = 214f;
    private const float ColumnStep = 213f;
    private const float Width = 180f;

    private static readonly (string Key, ControlState State)[] s_columns =
    [
        ("GALLERY_NORMAL", ControlState.Normal), ("GALLERY_HOVER", ControlState.Hover), ("GALLERY_FOCUS", ControlState.Normal), ("GALLERY_PRESSED", ControlState.Pressed),
        ("GALLERY_CHOSEN", ControlState.Chosen), ("GALLERY_DISABLED", ControlState.Disabled), ("GALLERY_LOCKED", ControlState.Locked), ("GALLERY_NEW", ControlState.New),
    ];

    public static void Build(World world)
    {
        Rectangle canvas = world.AddCanvas("Gallery", CanvasOrder.Screens);
        canvas.AddSurface(SurfaceKind.Board).Fill(new Edges(-20f));
        Rectangle page = canvas.Add("Page").Put(Pin.Center, 0f, 0f, 1920f, 1080f);
        HeadingStroke heading = page.Add<HeadingStroke>("Heading");
        heading.Stroke = page.AddSurface(SurfaceKind.Stroke).Put(-10f, 12f, 970f, 94f);
        heading.Text = page.AddLabel(TextStyle.Heading, Tone.Ink, "GALLERY_TITLE").Put(56f, 32f, 1200f, 62f);
        for (int i = 0; i < s_columns.Length; i++)
        {
            Label name = page.AddLabel(TextStyle.SmallName, Tone.Yellow, s_columns[i].Key).Put(FirstColumn + i * ColumnStep, 118f, Width, 34f);
            name.Align = Pin.Center;
        }

        Line(page, "GALLERY_MAIN", 198f, 74f, (at, state) => at.AddButton(Look.Main, state == ControlState.Chosen ? "GALLERY_BOUGHT" : "GALLERY_BUY"));
        Line(page, "GALLERY_OTHER", 297f, 72f, (at, _) => at.AddButton(Look.Plain, "GALLERY_NOT_NOW"));
        Line(page, "GALLERY_TAB", 387f, 62f, (at, _) =>
        {
            at.AddSurface(SurfaceKind.Tag).Put(6f, 60f, Width - 12f, 5f).Color = Palette.Yellow;
            return at.AddButton(Look.Tab, "GALLERY_GEAR").Put(12f, 0f, Width - 24f, 62f);
        });
        Line(page, "GALLERY_ROW", 484f, 76f, (at, _) => at.AddRow("GALLERY_NOODLES", "GALLERY_AWAY", 18f));
        Line(page, "GALLERY_SLOT", 609f, 126f, (at, _) => at.AddSlot("jamu", 3).Put(27f, 0f, 126f, 126f));
        Line(page, "GALLERY_SWITCH", 728f, 46f, (at, state) => at.AddSwitch("Switch", state is not (ControlState.Normal or ControlState.Disabled)).Put(0f, 0f, 136f, 46f));
        Line(page, "GALLERY_SLIDER", 803f, 70f, (at, _) => at.AddSlider("Slider", 0f, 1f, 0.6f));
        Line(page, "GALLERY_ANSWER", 886f, 60f, (at, _) => at.AddButton(Look.Answer, "GALLERY_SAW_IT"));
        Line(page, "GALLERY_FIELD", 990f, 62f, (at, state) =>
        {
            TextInput field = at.AddField("Field", world.Host.Texts.Get("GALLERY_CODE"));
            field.SetSilently(state is ControlState.Chosen or ControlState.New ? "WARUNG" : "");
            return field;
        });
    }

    private static void Line(Rectangle page, string key, float middle, float height, Func<Rectangle, ControlState, Control> make)
    {
        page.AddLabel(TextStyle.Small, Tone.Mute, key).Put(56f, middle - 20f, 150f, 40f);
        page.AddSurface(SurfaceKind.Line).Put(56f, middle + height * 0.5f + 11f, 1808f, 2f);
        for (int i = 0; i < s_columns.Length; i++)
        {
            Rectangle place = page.Add(s_columns[i].Key).Put(FirstColumn + i * ColumnStep, middle - height * 0.5f, Width, height);
            Control control = make(place, s_columns[i].State);
            Plate plate = control.Object.Get<Plate>()!;
            plate.Shown = s_columns[i].State;
            plate.ShowsFocus = s_columns[i].Key == "GALLERY_FOCUS";
            plate.Example = page.Object.World.Host.Texts.Get("GALLERY_RANK");
        }
    }
}
