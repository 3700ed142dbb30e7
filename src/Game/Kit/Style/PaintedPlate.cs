/*
 * Paints a control's board and answers what its contents need to know: their colour, their shift
 * and the area of the focus ring. Draw picks one method by the plate's Look, and that method takes
 * its colours from the ControlState. The focus ring and the mark for something new follow, so they
 * lie on top. Movement is not stored but worked out at each draw from times kept by the control or
 * the interface. Heights count upwards, so a smaller Bottom lies lower on the screen.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.Kit.Style;

/// <summary>A control as this game paints it, in its state.</summary>
internal sealed partial class PaintedPlate(Plate plate) : PlateFace(plate)
{
    /// <summary>
    /// DryEnd is the least length of paint behind the last letter of a Lettering plate. BehindWord
    /// is how far behind that letter its sticker for something new sits.
    /// </summary>
    private const float DryEnd = 110f, BehindWord = 46f;

    /// <summary>
    /// Found by WordsWidth when it is first needed and then kept. As long as none is found, each
    /// use searches again.
    /// </summary>
    private Label? _caption;

    private Look Look => Plate.Look;

    private ControlState State => Plate.State;

    private ControlState? Shown => Plate.Shown;

    private Color? Face => Plate.Face;

    private string Icon => Plate.Icon;

    private Control? Control => Plate.Control;

    private UserInterface? Interface => Plate.Interface;

    private Rectangle Rectangle => Plate.Rectangle;

    /// <summary>
    /// A Switch plate narrower than 240 has the ring round the switch itself, and a wider one falls
    /// through to the last case and has it round the whole plate. The corners follow the shapes the
    /// Draw methods paint, such as 24 for App.
    /// </summary>
    public override (Area Area, float Corner) FocusArea => Look switch
    {
        Look.Round => (Rectangle.Area, Rectangle.Height * 0.5f),
        Look.App => (Rectangle.Area, 24f),
        Look.Switch when Rectangle.Width < 240f => (SwitchArea.Grow(-2f), 20f),
        Look.Slot => (Rectangle.Area, Measures.BoardCorner),
        Look.Choice => (Rectangle.Area.Grow(-8f), 6f),
        Look.Lettering => (Rectangle.Area.Grow(-6f), Measures.ButtonCorner),
        _ => (Rectangle.Area, Measures.ButtonCorner),
    };

    /// <summary>
    /// The face of a Main, Plain or Step button is shorter than its plate by the Block of 7 and
    /// sits at the top, so its middle is 3.5 higher. At rest the content moves up 3.5, and when
    /// fully pressed it moves to -6 + 3.5 = -2.5. A Slot has no such block and takes the bare
    /// Shift.
    /// </summary>
    public override float ContentShift => Look switch
    {
        Look.Main or Look.Plain or Look.Slot or Look.Step => Shift + (Look == Look.Slot ? 0f : Measures.Block * 0.5f),
        Look.Row or Look.Answer or Look.Tab or Look.Lettering or Look.Book or Look.App => Shift,
        _ => 0f,
    };

    public override Color TextColor(bool isSecond)
    {
        ControlState state = State;
        bool isGrey = state is ControlState.Disabled or ControlState.Locked;
        // The colour has to be readable on what Draw paints for the same look and state, so change
        // the two together. Only the default case tells the second text from the first.
        switch (Look)
        {
            case Look.Main:
                return isGrey ? Palette.Faint : Palette.Paper;
            case Look.Plain or Look.Step:
                return isGrey ? Palette.Faint : Palette.Ink;
            case Look.Field:
                return isGrey ? Palette.LightBrown : Palette.Ink;
            // Ink is for the yellow stroke. Without the stroke this guard fails, as does the one
            // for Answer, and the default case gives the light colours for a dark ground.
            case Look.Lettering when IsPainted:
                return Palette.Ink;
            case Look.Answer when IsPainted:
                return Palette.Ink;
            default:
                // Chosen plates of the remaining looks are yellow, so their text turns dark.
                return state == ControlState.Chosen ? isSecond ? Color.Parse("4A3A12") : Palette.Ink
                    : isGrey ? Palette.Faint
                    : isSecond ? Palette.Mute
                    : Palette.Paper;
        }
    }

    public override void Draw(Painter painter)
    {
        ControlState state = State;
        switch (Look)
        {
            case Look.Main:
                DrawButton(painter, state, Face ?? Palette.Crimson, Palette.CrimsonBlock, Palette.Paper);
                break;
            case Look.Plain:
                DrawButton(painter, state, Face ?? Color.Parse("F1E8D3"), Color.Parse("BFB28F"), Palette.LightBrown);
                break;
            case Look.Step:
                DrawButton(painter, state, Face ?? Palette.Yellow, Palette.YellowBlock, Palette.Ink);
                break;
            case Look.Tab:
                DrawTab(painter, state);
                break;
            case Look.Row:
                DrawRow(painter, state);
                break;
            case Look.Slot:
                DrawSlot(painter, state);
                break;
            case Look.Answer:
                DrawAnswer(painter, state);
                break;
            case Look.Lettering:
                DrawLettering(painter, state);
                break;
            case Look.Switch:
                DrawSwitch(painter, state);
                break;
            case Look.Slider:
                DrawSlider(painter, state);
                break;
            case Look.Field:
                DrawField(painter, state);
                break;
            case Look.Round:
                DrawRound(painter, state);
                break;
            case Look.App:
                DrawApp(painter, state);
                break;
            case Look.Book:
                DrawBook(painter, state);
                break;
            case Look.Choice:
                DrawChoice(painter, state);
                break;
        }

        // This comes after the board, which would otherwise cover the part of the ring that lies
        // inside the plate, as with Choice, whose area is 8 smaller on each side.
        if (Plate.ShowsFocus)
        {
            (Area area, float corner) = FocusArea;
            InterfaceStyle.Current.DrawFocus(painter, area, corner);
        }

        // A Field shows its own check sign in DrawWriting, so it gets no second mark here.
        if ((Control is { IsNew: true } || state == ControlState.New) && Look is not (Look.Switch or Look.Slider or Look.Field))
        {
            DrawNew(painter);
        }
    }

    /// <summary>Up a little under the pointer, down onto its block when pressed.</summary>
    private float Shift
    {
        get
        {
            ControlState state = State;
            float rest = state == ControlState.Hover ? Measures.HoverLift : 0f;
            // With a state given to show, or with no control, there is no press to time, so the
            // plate goes straight to its end position.
            if (Shown != null || Control is not { } control)
            {
                return state == ControlState.Pressed ? -Depth : rest;
            }

            // Going down is even: 0.025 of the 0.05 seconds puts a Main button at -3 of its 6
            // units. Coming back starts from the full depth and ends at rest, and OutBack carries
            // it a little above rest on the way.
            return control.IsPressed
                ? -Depth * Maths.Clamp01(control.SincePress / Measures.PressDown)
                : rest - Depth * (1f - Ease.Apply(EaseKind.OutBack, Maths.Clamp01(control.SincePress / Measures.PressBack)));
        }
    }

    /// <summary>
    /// One unit less than the block, so that a thin edge of the block still shows under a button
    /// pressed all the way. Other looks sink by 3.
    /// </summary>
    private float Depth => Look is Look.Main or Look.Plain or Look.Step ? Measures.Block - 1f : 3f;

    /// <summary>
    /// The plate's own colour is multiplied by the tint for its state. Chosen and New have no tint
    /// of their own and use the normal one.
    /// </summary>
    private Color Tint(ControlState state) => Plate.Color * (state switch
    {
        ControlState.Hover => Plate.HoverTint,
        ControlState.Pressed => Plate.PressedTint,
        ControlState.Disabled or ControlState.Locked => Plate.DisabledTint,
        _ => Plate.NormalTint,
    });

    /// <summary>
    /// The blend also mixes the alpha, so the colour's own alpha is put back. Darker does the same.
    /// </summary>
    private static Color Lighter(Color color, float by) => Color.Lerp(color, Color.White, by).WithAlpha(color.A);

    private static Color Darker(Color color, float by) => Color.Lerp(color, Color.Black, by).WithAlpha(color.A);

    /// <summary>
    /// Disabled, Locked and Chosen pass unchanged, because the callers pick separate colours for
    /// them.
    /// </summary>
    private static Color InState(Color color, ControlState state) => state switch
    {
        ControlState.Hover => Lighter(color, Measures.HoverLight),
        ControlState.Pressed => Darker(color, 0.14f),
        _ => color,
    };

    private void DrawButton(Painter painter, ControlState state, Color face, Color block, Color line)
    {
        bool isGrey = state is ControlState.Disabled or ControlState.Locked;
        // Grey wins over a Face set on the plate, and so does the chosen colour below. The line
        // colour stays as it was, since a grey button has no inner line.
        if (isGrey)
        {
            (face, block) = (Palette.Off, Palette.OffBlock);
        }
        else if (state == ControlState.Chosen)
        {
            (face, block, line) = Look == Look.Main ? (Color.Parse("3F9A5C"), Color.Parse("1F5E35"), Palette.Paper) : (Palette.Yellow, Palette.YellowBlock, Palette.Ink);
        }

        // The tint reaches the face alone. The block and the line keep their colours.
        face = InState(face, state) * Tint(state);
        float corner = Measures.ButtonCorner;
        Area area = Rectangle.Area;
        float shift = Shift;
        painter.Shadow(new Area(area.Left, area.Bottom - 6f, area.Width, area.Height), corner, 18f, Color.Black.WithAlpha(0.32f));
        // A plate 80 high with its bottom at 100 gets a face 73 high from 107 to 180, flush with
        // the plate's top. Hover lifts it 2 above that, and a full press brings its bottom to 101.
        Area top = area with { Bottom = area.Bottom + Measures.Block + shift, Height = area.Height - Measures.Block };
        // The block reaches up to the middle of the face, so no gap opens at the rounded lower
        // corners. It has to be painted before the face, which covers its upper part.
        painter.Box(new Area(area.Left, area.Bottom, area.Width, top.Bottom + top.Height * 0.5f - area.Bottom), block, block, new Vector4(0f, 0f, corner, corner));
        painter.Box(top, Lighter(face, isGrey ? 0.03f : 0.06f), Darker(face, 0.05f), new Vector4(corner));
        if (!isGrey)
        {
            painter.Frame(top.Grow(-Measures.InnerLine), line.WithAlpha(0.38f), 1.6f, corner - 4f);
        }
    }

    /// <summary>
    /// States without a case paint nothing, so a tab at rest is only its words. The board itself
    /// stays still, while ContentShift moves the words.
    /// </summary>
    private void DrawTab(Painter painter, ControlState state)
    {
        Area area = Rectangle.Area;
        var corners = new Vector4(12f, 12f, 0f, 0f);
        switch (state)
        {
            case ControlState.Chosen:
                Color face = Face ?? Palette.Yellow;
                painter.Box(area, Lighter(face, 0.06f), face, corners);
                painter.Frame(area.Inside(new Edges(6f, 6f, 6f, 4f)), Palette.Ink.WithAlpha(0.25f), 1.6f, 7f);
                break;
            case ControlState.Hover:
                painter.Box(area, Color.Parse("3A4150"), Palette.Row, corners);
                break;
            case ControlState.Pressed:
                painter.Box(area, Palette.BoardTop, Palette.BoardTop, corners);
                break;
        }
    }

    private void DrawRow(Painter painter, ControlState state)
    {
        // A row rises under the pointer but does not sink, as the negative shift of a press is cut
        // to 0. The press shows in the darker face and in the words, which ContentShift still
        // moves down.
        Area area = Rectangle.Area with { Bottom = Rectangle.Area.Bottom + Math.Max(0f, Shift) };
        // Face replaces only the resting colour, so the other states look the same on every row.
        Color face = state switch
        {
            ControlState.Chosen => Palette.Yellow,
            ControlState.Hover => Color.Parse("3A4352"),
            ControlState.Pressed => Color.Parse("161A21"),
            ControlState.Disabled or ControlState.Locked => Color.Parse("20242D"),
            _ => Face ?? Palette.Row,
        };
        face *= Tint(state);
        painter.Box(area, Lighter(face, 0.04f), Darker(face, 0.06f), new Vector4(Measures.ButtonCorner));
        if (state == ControlState.Chosen)
        {
            painter.Frame(area.Grow(-Measures.InnerLine), Palette.Ink.WithAlpha(0.3f), 1.6f, 7f);
        }
        else if (state is ControlState.Normal or ControlState.Hover or ControlState.New)
        {
            // This faint edge lies on the rim of the row, unlike the inner line of a chosen one.
            painter.Frame(area, Color.White.WithAlpha(0.05f), 1.6f, Measures.ButtonCorner);
        }
    }

    private void DrawSlot(Painter painter, ControlState state)
    {
        // A slot follows the shift in both directions, and DrawThing gets the moved area, so the
        // picture, the badge and the count travel with the board.
        Area area = Rectangle.Area with { Bottom = Rectangle.Area.Bottom + Shift };
        float corner = Measures.BoardCorner;
        Color face = state switch
        {
            ControlState.Chosen => Palette.Yellow,
            ControlState.Hover => Color.Parse("4A505C"),
            ControlState.Pressed => Color.Parse("20252E"),
            ControlState.Disabled or ControlState.Locked => Color.Parse("262B35"),
            _ => Face ?? Palette.Slot,
        };
        face *= Tint(state);
        // The dark edge 5 units below makes the slot stand out. A pressed or disabled slot lies
        // flat without it, while a locked one keeps it.
        if (state is not (ControlState.Pressed or ControlState.Disabled))
        {
            painter.Box(area with { Bottom = area.Bottom - 5f }, Color.Parse("0E1015").WithAlpha(0.8f), corner);
        }

        painter.Box(area, Lighter(face, 0.03f), Darker(face, 0.08f), new Vector4(corner));
        painter.Frame(area.Grow(-5f), (state == ControlState.Chosen ? Palette.Ink : Color.White).WithAlpha(state == ControlState.Chosen ? 0.3f : 0.09f), 1.6f, corner - 4f);
        DrawThing(painter, area, state);
    }

    private void DrawAnswer(Painter painter, ControlState state)
    {
        Area area = Rectangle.Area with { Bottom = Rectangle.Area.Bottom + Math.Max(0f, Shift) };
        // The stroke takes the place of the board, so neither the state colours nor the edge are
        // painted under it.
        if (IsPainted)
        {
            // The stroke starts 14 left of the plate and ends 32 right of it. The remainder of the
            // object's Id stays between frames where a random number would change at each draw.
            painter.Brush(new Area(area.Left - 14f, area.Bottom - 6f, area.Width + 46f, area.Height + 12f), Palette.Yellow, 0.25f, Plate.Object.Id % 13, whole: 0.8f);
            return;
        }

        Color face = state switch
        {
            ControlState.Hover => Color.Parse("363F4B"),
            ControlState.Pressed => Color.Parse("0D0F13"),
            ControlState.Disabled or ControlState.Locked => Color.Parse("1A1D25"),
            _ => Palette.BoardTop,
        };
        painter.Box(area, face.WithAlpha(0.93f), face.WithAlpha(0.93f), new Vector4(Measures.ButtonCorner), Color.White.WithAlpha(state == ControlState.Pressed ? 0.04f : 0.10f), 1.6f);
    }

    /// <summary>Answers and the lines of the title get their stroke of paint as soon as they have the focus.</summary>
    private bool IsPainted => State is var state && (state == ControlState.Chosen
        || (Shown == null && Control is { IsFocused: true } && state is not (ControlState.Locked or ControlState.Disabled)));

    /// <summary>From the plate's left edge to the end of what is written on it.</summary>
    private float WordsWidth => (_caption ??= Plate.Object.GetBelow<Label>(true)) is { } caption ? Rectangle.Area.Width - caption.Rectangle.Width + caption.ContentWidth : 0f;

    /// <summary>
    /// Without focus or choice nothing is painted, and the word stands alone.
    /// </summary>
    private void DrawLettering(Painter painter, ControlState state)
    {
        if (IsPainted)
        {
            // The paint gets dry behind the last letter, however long the word is in another language.
            Area area = Rectangle.Area;
            // The space before the caption is the plate's width less the caption's, which holds if
            // the caption reaches the right edge. With a plate of 500, a caption of 440 and
            // letters of 200 this gives 260. Without a caption it is 0.
            float words = WordsWidth;
            // Words of 260 need 370, so a plate of 500 keeps its width and the share given as
            // whole is 0.52. Words of 450 stretch the stroke to 560, with a share of about 0.80.
            area = area with { Width = MathF.Max(area.Width, words + DryEnd) };
            // The stroke grows to its full length in 0.16 seconds, counted from when the interface
            // last moved the focus.
            float painted = Maths.Clamp01((float)(Plate.Time.UnscaledNow - (Interface?.FocusedAt ?? 0.0)) / 0.16f);
            painter.Brush(area, Palette.Yellow, 0.75f, 3f, painted, whole: MathF.Max(0.42f, words / area.Width));
        }
    }

    private Area SwitchArea
    {
        get
        {
            Area area = Rectangle.Area;
            // On a plate wider than 240 the switch moves 44 in from the right edge. FocusArea has
            // the same limit, so change both together.
            float inset = area.Width > 240f ? 44f : 0f;
            return new Area(area.Right - 92f - inset, area.Center.Y - 23f, 92f, 46f);
        }
    }

    private void DrawSwitch(Painter painter, ControlState state)
    {
        bool isOn = Control is Toggle { IsOn: true };
        // The knob travels for 0.12 seconds after the toggle's last change. Without a Toggle this
        // is 1 and isOn is false, so the next line puts the knob at the off end.
        float way = Control is Toggle toggle ? Ease.Apply(EaseKind.OutCubic, Maths.Clamp01((float)(Plate.Time.UnscaledNow - toggle.ChangedAt) / 0.12f)) : 1f;
        // Now 0 is the off end and 1 the on end, whichever way the knob is going.
        way = isOn ? way : 1f - way;
        bool isGrey = state is ControlState.Disabled or ControlState.Locked;
        Area area = SwitchArea;
        // A grey switch keeps the off colour even when it is on, so the knob's place and sign
        // alone tell its value.
        Color track = Color.Lerp(Color.Parse("3A4150"), Palette.Better, isGrey ? 0f : way);
        painter.Box(area, InState(track, state), InState(track, state), new Vector4(23f), Color.Lerp(Color.Parse("6A7180"), Lighter(Palette.Better, 0.2f), isGrey ? 0f : way), 2.4f);
        // The knob's middle runs from 23 to 69 on a track of 92, which leaves 23 at either end.
        var knob = new Vector2(area.Left + 23f + way * 46f, area.Center.Y);
        painter.Box(new Area(knob.X - 18f, knob.Y - 20f, 36f, 36f), Color.Black.WithAlpha(0.35f), 18f);
        painter.Box(new Area(knob.X - 18f, knob.Y - 18f, 36f, 36f), isGrey ? Palette.Faint : Palette.Paper, 18f);
        // The sign changes when the knob passes the middle, not at the moment of the change.
        string sign = state == ControlState.Locked ? "lock" : way > 0.5f ? "check" : "xmark";
        painter.Icon(Interface!.Icon(sign), knob, 17f, isGrey && state != ControlState.Locked ? Palette.Off : isOn && !isGrey ? Palette.BetterOnSheet : Palette.Ink);
    }

    private void DrawSlider(Painter painter, ControlState state)
    {
        var slider = Control as Slider;
        float share = slider?.Share ?? 0.5f;
        bool isGrey = state is ControlState.Disabled or ControlState.Locked;
        Area area = Rectangle.Area;
        // Without a Slider the plate still paints, with a track 25 in from each side and the knob
        // in its middle.
        Area track = slider?.Track ?? new Area(area.Left + 25f, area.Center.Y - 7f, area.Width - 50f, 14f);
        // Eleven marks divide the track into tenths, and the ends and the middle are brighter.
        // Taking off 1.25 centres each mark, which is 2.5 wide.
        for (int i = 0; i <= 10; i++)
        {
            painter.Box(new Area(track.Left + track.Width * i / 10f - 1.25f, track.Bottom - 15f, 2.5f, 8f), Color.White.WithAlpha(i is 0 or 5 or 10 ? 0.3f : 0.16f));
        }

        painter.Box(track, Color.Parse("0D0F14"), Color.Parse("14171E"), new Vector4(7f), Color.Parse("4A505C"), 2f);
        float x = track.Left + track.Width * share;
        Color filled = isGrey ? Palette.Off : Palette.Yellow;
        // The filling lies 2 inside the track. On a track of 200 with a share of 0.3 it is 58
        // long, and at a share of 0 the maximum stops it from becoming -2.
        painter.Box(new Area(track.Left + 2f, track.Bottom + 2f, MathF.Max(0f, x - track.Left - 2f), 10f), Lighter(filled, 0.12f), filled, new Vector4(5f));
        float size = state == ControlState.Hover ? 56f : state == ControlState.Pressed ? 46f : 50f;
        var middle = new Vector2(x, area.Center.Y);
        // Three kites lie on each other from back to front: a shadow 3 units lower, a rim, and a
        // face 9 units smaller than the rim. Another order would hide the face.
        Kite(painter, middle - new Vector2(0f, 3f), size + 5f, Palette.Ink.WithAlpha(0.65f), Palette.Ink.WithAlpha(0.65f));
        Kite(painter, middle, size + 6f, isGrey ? Palette.Faint : Palette.Sticker, isGrey ? Palette.Faint : Palette.Sticker);
        Kite(painter, middle, size - 3f, isGrey ? Palette.Faint : Color.Parse("FBEBC0"), isGrey ? Palette.Off : Color.Parse("EDB13A"));
    }

    private void Kite(Painter painter, Vector2 middle, float size, Color top, Color bottom) =>
        painter.Sign(Interface!.Fonts.Sign("kite"), middle, size, top, bottom);

    private void DrawField(Painter painter, ControlState state)
    {
        Area area = Rectangle.Area;
        var input = Control as TextInput;
        // Chosen counts as writing, so a plate without a TextInput can also show the crimson edge
        // and the cursor.
        bool isWriting = input is { IsWriting: true } || state == ControlState.Chosen;
        bool isGrey = state is ControlState.Disabled or ControlState.Locked;
        Color face = isGrey ? Color.Parse("9C9684") : state == ControlState.Pressed ? Color.Parse("F2EBD6") : Palette.Sticker;
        painter.Box(area, face, face, new Vector4(7f), isWriting ? Palette.Crimson : state == ControlState.Hover ? Palette.Yellow : Color.Parse("C9BC9A"), isWriting ? 4f : 3f);
        DrawWriting(painter, area, input, isWriting, isGrey);
    }

    /// <summary>
    /// In the other states nothing is painted, so a choice at rest shows what lies behind it.
    /// </summary>
    private void DrawChoice(Painter painter, ControlState state)
    {
        Area area = Rectangle.Area;
        if (state == ControlState.Chosen)
        {
            painter.Box(area, Lighter(Palette.Yellow, 0.06f), Palette.Yellow, new Vector4(Measures.ButtonCorner));
            painter.Frame(area.Grow(-Measures.InnerLine), Palette.Ink.WithAlpha(0.25f), 1.6f, 7f);
        }
        else if (state is ControlState.Hover or ControlState.Pressed)
        {
            painter.Box(area, Color.White.WithAlpha(state == ControlState.Hover ? 0.09f : 0.04f), Measures.ButtonCorner);
        }
    }

    private void DrawApp(Painter painter, ControlState state)
    {
        Area area = Rectangle.Area with { Bottom = Rectangle.Area.Bottom + Shift };
        // Disabled and Locked drop the plate's Face for grey. A locked app also shows the lock in
        // place of its own icon.
        Color face = state is ControlState.Disabled or ControlState.Locked ? Palette.Off : InState(Face ?? Palette.Teal, state);
        painter.Shadow(area with { Bottom = area.Bottom - 6f }, 24f, 18f, Color.Black.WithAlpha(0.3f));
        painter.Box(area, Lighter(face, 0.16f), Darker(face, 0.08f), new Vector4(24f));
        painter.Frame(area.Grow(-6f), Color.White.WithAlpha(0.35f), 1.8f, 18f);
        painter.Icon(Interface!.Icon(state == ControlState.Locked ? "lock" : Icon), area.Center, area.Width * 0.44f, Palette.Sticker);
    }

    private void DrawBook(Painter painter, ControlState state)
    {
        Area area = Rectangle.Area with { Bottom = Rectangle.Area.Bottom + Shift };
        Color cover = Face ?? Palette.Teal;
        // Pressed has no colour here, so a press shows only in the shift.
        cover = state switch
        {
            ControlState.Hover => Lighter(cover, 0.08f),
            ControlState.Disabled or ControlState.Locked => Palette.Off,
            _ => cover,
        };
        painter.Shadow(area with { Bottom = area.Bottom - 14f }, 10f, 40f, Color.Black.WithAlpha(0.5f));
        // The pages are painted before the cover and stick out 7 below it and 4 to its right, as
        // they start 8 further right but are 4 narrower.
        painter.Box(new Area(area.Left + 8f, area.Bottom - 7f, area.Width - 4f, area.Height), Palette.SheetBottom, 6f);
        painter.Box(area, Lighter(cover, 0.07f), Darker(cover, 0.12f), new Vector4(6f, 16f, 16f, 6f));
        // The pattern begins where the darker strip of 44 on the left ends.
        painter.Batik(area.Inside(new Edges(44f, 0f, 0f, 0f)), Color.White.WithAlpha(0.05f), 66f, 12f);
        painter.Across(area with { Width = 44f }, Darker(cover, 0.35f), Darker(cover, 0.18f));
        if (state == ControlState.Chosen)
        {
            painter.Frame(area, Palette.Yellow, 7f, 12f);
        }
    }

    private void DrawRound(Painter painter, ControlState state)
    {
        Area area = Rectangle.Area;
        // Disabled and Locked keep the resting face. Only the icon gets fainter, through
        // TextColor.
        Color face = state switch
        {
            ControlState.Hover => Color.Parse("4A505C"),
            ControlState.Pressed => Color.Parse("15181F"),
            ControlState.Chosen => Palette.Yellow,
            _ => Face ?? Color.Parse("2B313D"),
        };
        painter.Shadow(area with { Bottom = area.Bottom - 4f }, area.Width * 0.5f, 14f, Color.Black.WithAlpha(0.4f));
        // Half the width as corner makes a circle as long as the plate is square.
        painter.Box(area, face.WithAlpha(0.92f), face.WithAlpha(0.92f), new Vector4(area.Width * 0.5f), Color.Parse("8A8F99"), 3f);
        if (Icon.Length > 0)
        {
            painter.Icon(Interface!.Icon(Icon), area.Center, area.Width * 0.42f, TextColor(false));
        }
    }

    private void DrawNew(Painter painter)
    {
        Area area = Rectangle.Area;
        // These looks get a red dot with a light rim of 2.5 at the upper right corner instead of
        // the sticker.
        if (Look is Look.Tab or Look.Answer or Look.Round or Look.App)
        {
            var dot = new Vector2(area.Right - 8f, area.Top - 8f);
            painter.Box(new Area(dot.X - 11f, dot.Y - 11f, 22f, 22f), Palette.Sticker, 11f);
            painter.Box(new Area(dot.X - 8.5f, dot.Y - 8.5f, 17f, 17f), Palette.Worse, 8.5f);
            return;
        }

        if (Look == Look.Lettering)
        {
            // The plate is far wider than its word, and has no corner that one sees.
            Interface?.Stickers.DrawNew(painter, new Vector2(area.Left + WordsWidth + BehindWord, area.Bottom + area.Height * 0.5f));
            return;
        }

        // The sticker's point lies 10 in from the right edge and 4 above the top. Without an
        // Interface none is painted.
        Interface?.Stickers.DrawNew(painter, new Vector2(area.Right - 10f, area.Top + 4f));
    }
}
