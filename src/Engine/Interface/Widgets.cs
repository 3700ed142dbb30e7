using System.Numerics;

namespace Corvane.Engine.Interface;

/// <summary>Makes widgets in a few words: each call adds one below a rectangle, ready to be put in its place. Texts are keys of the table "UI".</summary>
public static class Widgets
{
    /// <summary>Adds an empty rectangle that fills its parent until it is put elsewhere.</summary>
    public static Rectangle Add(this Rectangle parent, string name)
    {
        var rectangle = new Rectangle();
        parent.Object.World.Create(name, parent, transform: rectangle);
        return rectangle.Fill();
    }

    public static T Add<T>(this Rectangle parent, string name) where T : Component, new() => parent.Add(name).Object.Add<T>();

    /// <summary>Adds a canvas to a scene, as an object of its own.</summary>
    public static Rectangle AddCanvas(this World world, string name, int order, Scene? scene = null, bool active = true)
    {
        var rectangle = new Rectangle();
        SceneObject thing = world.Create(name, null, scene, active, rectangle);
        thing.Add<Canvas>().Order = order;
        return rectangle;
    }

    /// <summary>Puts a widget where a plan with the origin in the upper left corner says.</summary>
    public static T Put<T>(this T part, float left, float top, float width, float height) where T : Component => Put(part, Pin.TopLeft, left, top, width, height);

    public static T Put<T>(this T part, Pin pin, float x, float y, float width, float height) where T : Component
    {
        ((Rectangle)part.Transform).Put(pin, x, y, width, height);
        return part;
    }

    public static T Fill<T>(this T part, Edges edges = default) where T : Component
    {
        ((Rectangle)part.Transform).Fill(edges);
        return part;
    }

    /// <summary>Lets a widget be as wide as its content, and as high.</summary>
    public static T Fit<T>(this T part, bool width = true, bool height = false) where T : Component
    {
        var rectangle = (Rectangle)part.Transform;
        rectangle.FitsWidth = width;
        rectangle.FitsHeight = height;
        return part;
    }

    /// <summary>Adds a text from the table.</summary>
    public static Label AddLabel(this Rectangle parent, TextStyle style, Tone tone, string key, params object?[] values)
    {
        Label label = parent.AddText(style, tone, "");
        label.Bind(key, "UI", values);
        return label;
    }

    /// <summary>Adds a text that is the same in all languages, or that is filled in later.</summary>
    public static Label AddText(this Rectangle parent, TextStyle style, Tone tone, string text)
    {
        Label label = parent.Add<Label>("Text");
        label.Style = style;
        label.Tone = tone;
        label.Align = Pin.Left;
        label.Text = text;
        return label;
    }

    public static Image AddPicture(this Rectangle parent, string name)
    {
        Image image = parent.Add<Image>(name);
        image.TakesClicks = false;
        image.PictureName = name;
        image.KeepsAspect = true;
        return image;
    }

    /// <summary>Adds a control with its look, and no text yet.</summary>
    public static T AddControl<T>(this Rectangle parent, Look look, string name) where T : Control, new()
    {
        T control = parent.Add<T>(name);
        control.Object.Add<Plate>().Look = look;
        return control;
    }

    /// <summary>Adds a button that says what happens. With an action, its key stands beside the text.</summary>
    public static Button AddButton(this Rectangle parent, Look look, string key, string? action = null)
    {
        Button button = parent.AddControl<Button>(look, key);
        button.AddCaption(key, action);
        return button;
    }

    /// <summary>Adds a line for a list with a second line below the first.</summary>
    public static Button AddRow(this Rectangle parent, string key, string secondKey, float textLeft = 24f)
    {
        Button row = parent.AddControl<Button>(Look.Row, key);
        row.Rectangle.AddLabel(TextStyle.Name, Tone.OnPlate, key).Fill(new Edges(textLeft, 0f, 20f, 0f)).Rectangle.Fill(new Edges(textLeft, 0f, 20f, 34f));
        row.Rectangle.AddLabel(TextStyle.Small, Tone.OnPlateSecond, secondKey).Fill(new Edges(textLeft, 34f, 20f, 0f));
        return row;
    }

    public static Button AddSlot(this Rectangle parent, string picture, int count = 1)
    {
        Button slot = parent.AddControl<Button>(Look.Slot, picture);
        Plate plate = slot.Object.Get<Plate>()!;
        plate.Picture = picture;
        plate.Count = count;
        return slot;
    }

    public static Toggle AddSwitch(this Rectangle parent, string name, bool isOn = false)
    {
        Toggle toggle = parent.AddControl<Toggle>(Look.Switch, name);
        toggle.SetSilently(isOn);
        return toggle;
    }

    public static Slider AddSlider(this Rectangle parent, string name, float least, float most, float value)
    {
        Slider slider = parent.AddControl<Slider>(Look.Slider, name);
        slider.Most = most;
        slider.Least = least;
        slider.SetSilently(value);
        return slider;
    }

    public static TextInput AddField(this Rectangle parent, string name, string placeholder)
    {
        TextInput field = parent.AddControl<TextInput>(Look.Field, name);
        field.Placeholder = placeholder;
        return field;
    }

    /// <summary>Adds a list that scrolls; rows are added to its content, which is a column.</summary>
    public static ScrollList AddList(this Rectangle parent, string name, float spacing = 14f)
    {
        ScrollList list = parent.Add<ScrollList>(name);
        Clip clip = list.Object.Add<Clip>();
        clip.Margin = new Edges(20f, 4f, 20f, 4f);
        Rectangle content = ((Rectangle)list.Transform).Add("Content");
        content.AnchorMin = new Vector2(0f, 1f);
        content.AnchorMax = Vector2.One;
        content.Pivot = new Vector2(0.5f, 1f);
        content.Extent = Vector2.Zero;
        content.Offset = Vector2.Zero;
        content.FitsHeight = true;
        Column column = content.Object.Add<Column>();
        column.Spacing = spacing;
        column.Stretches = true;
        list.Content = content;
        return list;
    }

    /// <summary>Writes a text on a control, with the key of an action beside it.</summary>
    public static Label AddCaption(this Control control, string key, string? action = null)
    {
        Look look = control.Rectangle.Plate?.Look ?? Look.Plain;
        TextStyle style = look switch
        {
            Look.Lettering => TextStyle.Thing,
            Look.Tab => TextStyle.SmallName,
            Look.Answer => TextStyle.Name,
            _ => TextStyle.Number,
        };
        Label label = control.Rectangle.AddLabel(style, Tone.OnPlate, key);
        label.Align = look is Look.Lettering or Look.Answer ? Pin.Left : Pin.Center;
        label.Action = action ?? "";
        return label.Fill(look == Look.Lettering ? new Edges(44f, 0f, 0f, 0f) : look == Look.Answer ? new Edges(24f, 0f, 16f, 0f) : default);
    }
}
