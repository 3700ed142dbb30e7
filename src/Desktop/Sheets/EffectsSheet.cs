/*
 * Plays each effect named in the effect file beside a standing person and draws eight moments of
 * it as one row, eight rows to a page. Draw owns the sheet, the cast and a temporary saves folder,
 * and gives each effect a host of its own. DrawStrip starts the effect, then runs that host at 60
 * frames a second and fills the cells of its row as their times come.
 */
using System.Numerics;
using Corvane.Desktop.Drawing;
using Corvane.Desktop.People;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Effects;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Sheets;

/// <summary>Eight moments of every effect, beside a person.</summary>
internal sealed class EffectsSheet : Sheet
{
    private const int Columns = 8, Rows = 8;
    private const float Chest = 1.15f;

    /// <summary>On the asphalt of a quiet street.</summary>
    private static readonly Vector3 s_feet = new(-110f, 1.2f, 54f);

    private static readonly string[] s_blows = ["Hit", "Block", "Parry", "Perfect", "Posture", "Sparks", "BreakBottle"];

    public override string Name => "effects";

    public override void Draw(string folder)
    {
        using var cast = new Cast();
        using PersonShape shape = cast.Load("arga");
        using var sheet = new WorldSheet(240, 180, Columns, Rows);
        string content = ContentFolder.Find();
        string saves = Directory.CreateTempSubdirectory("corvane-sheet-").FullName;
        string[] names = [.. EffectFile.Read(Path.Combine(content, "data", EffectFile.Path)).Effects.Keys];
        int page = 0;
        for (int i = 0; i < names.Length; i++)
        {
            // A new host for each name keeps whatever the last effect left playing out of the next
            // strip.
            using var host = new Host(new HostOptions { ContentFolder = content, SavesFolder = saves, IsDeveloper = true });
            DrawStrip(sheet, host, names[i], i % Rows, cast, shape);
            // Saves after a full page or the last name: 20 names are saved after indices 7, 15 and
            // 19.
            if (i % Rows == Rows - 1 || i == names.Length - 1)
            {
                sheet.Save(Path.Combine(folder, $"effects-{++page}.png"));
            }
        }

        Directory.Delete(saves, true);
    }

    private static void DrawStrip(WorldSheet sheet, Host host, string name, int row, Cast cast, PersonShape shape)
    {
        const float Frame = 1f / 60f, LoopLength = 4f, Crown = 2.2f;
        bool isBlow = Array.Exists(s_blows, word => name.StartsWith(word, StringComparison.Ordinal));
        Vector3 feet = s_feet;
        // A falling effect starts 2.2 above the feet, a blow 1.3 above them and a little towards
        // the camera, anything else at the feet.
        Vector3 place = name.StartsWith("Falling", StringComparison.Ordinal) ? feet + Vector3.UnitY * Crown : isBlow ? feet + new Vector3(0.1f, Chest + 0.15f, -0.25f) : feet;
        Effect effect = host.Effects.Play(name, place, isBlow ? Vector3.UnitX : Vector3.UnitZ)!;
        if (effect.Recipe.IsOnHead)
        {
            effect.Place += Vector3.UnitY * 1.62f;
        }

        effect.OtherPlace = place + new Vector3(1.5f, 0f, 0f);
        var drawn = new DrawnEffects(host.Effects, static _ => s_feet.Y + 0.02f);
        sheet.Scene.Effects = drawn;
        sheet.Scene.Crowd.Clear();
        sheet.Scene.Crowd.Add(shape, PersonModel.Near, feet, new PersonLook { Outline = effect.Recipe.Outline }, out Span<Matrix4x4> bones);
        // Add hands out the room for the bones and this fills it, so it has to come before any
        // drawing. The half turn faces the person to the camera, which stands on the negative z
        // side.
        shape.Model.WriteBones(cast.Standing(shape.Model), Matrix4x4.CreateRotationY(MathF.PI) * Matrix4x4.CreateTranslation(feet), bones);
        float length = MathF.Min(effect.Recipe.Length, LoopLength);
        var camera = CameraView.Looking(feet + new Vector3(1.4f, 1.9f, -4.2f), feet + new Vector3(0f, 1.1f, 0f), 32f);
        (drawn.FrameTime, drawn.RealTime) = (Frame, Frame);
        int shown = 0;
        // Counts pictures, not frames: it runs until the row is full, with at most one picture a
        // frame.
        for (int frame = 0; shown < Columns; frame++)
        {
            host.Frame(Frame);
            if (effect.Recipe.Lines.Exists(static line => line.PerMetre > 0f))
            {
                effect.Place += new Vector3(Frame * 2f, 0f, 0f);
            }

            float swing = frame * 0.22f;
            // The swing gains 0.22 radians a frame, a full circle in about 29 frames or half a
            // second.
            effect.Sweep(place + new Vector3(0f, Chest, 0f), place + new Vector3(MathF.Sin(swing), Chest + 0.4f * MathF.Cos(swing), -0.5f));
            // Each picture is due 35 hundredths into its eighth of the length. At 0.8 seconds the
            // first is due at 0.035 and taken in frame 2, which ends at 0.05; the last is due at
            // 0.735.
            float due = length * (shown + 0.35f) / Columns;
            if ((frame + 1) * Frame >= due)
            {
                sheet.Draw(shown, row, camera, HourOfDay.LightAt(8.5f), shown == 0 ? name : "");
                shown++;
            }
            else
            {
                // The pieces are stepped by hand in frames without a picture, by the same sixtieth
                // of a second that FrameTime holds for the drawn ones.
                drawn.Pieces.Step(drawn.Playing, camera, Frame, Frame);
            }
        }
    }
}
