/*
 * Keeps a tally for each question about the view: how often the answer was yes, out of how many
 * looks. Write runs two clocks of real time: WriteLight looks at what the interface draws ten
 * times a second, and the rest looks at camera, walls and people four times a second. Note has to
 * hear a no as well as a yes, because it counts the looks too, and it keeps a few places where a
 * yes was seen. Pages turns the tally into text.
 */
using System.Globalization;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Cameras;
using Corvane.Engine.Graphics;
using Corvane.Engine.Interface;
using Corvane.Engine.Physics;
using Corvane.Game.Cameras;
using Corvane.Game.Core;
using Corvane.Game.Fighters;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Interaction;
using Corvane.Game.Kit;
using Corvane.Game.Player;

namespace Corvane.Play;

/// <summary>
/// Writes down in how many of the pictures behind the player a wall stood before him or filled the view, in how many he hid whom
/// he speaks to or fights, and for how many looks a dark cover lay over everything.
/// </summary>
public sealed class ViewDiary(Host host)
{
    private const double Between = 0.25;
    private const float Chest = 1.15f, HalfWidth = 0.2f;

    /// <summary>A wall that begins within this share of the way to the player is in the way, one in so many of these views is too much.</summary>
    private const float Near = 0.5f, TooMuch = 0.2f, DarkRoof = 0.3f;
    /// <summary>
    /// That makes 84 rays, so TooMuch is passed from 17 hits on and DarkRoof from 26.
    /// </summary>
    private const int Columns = 12, Rows = 7;

    /// <summary>What he turns to fills enough of the picture within so many metres.</summary>
    private const float SeenWithin = 9f;

    /// <summary>From nearer than this he fills the picture from top to bottom.</summary>
    private const float Fills = 2.7f;

    /// <summary>So much of the light may be taken away before a picture counts as dark.</summary>
    private const float Dark = 0.3f;

    private readonly PlacesInReach _places = host.Services.Resolve<PlacesInReach>()!;
    private readonly Dictionary<string, (int Count, int Of, List<string> Where)> _found = [];
    /// <summary>
    /// When a place was last written down for a question, not when the question was last asked.
    /// </summary>
    private readonly Dictionary<string, double> _lastNoted = [];
    private readonly UserInterface _interface = host.Services.Resolve<UserInterface>()!;
    private readonly GameManager _game = host.Services.Resolve<GameManager>()!;
    private readonly List<Canvas> _canvases = [];
    private readonly List<BaseCharacterAI> _along = [];
    private double _next, _nextLight;

    /// <summary>Whether a wall hides him now.</summary>
    public bool IsHidden { get; private set; }

    public string Pages => string.Join(Environment.NewLine, _found.OrderBy(static found => found.Key, StringComparer.Ordinal)
        .Select(static found => string.Create(CultureInfo.InvariantCulture, $"{found.Key}: {found.Value.Count} of {found.Value.Of}  {string.Join(" | ", found.Value.Where)}")));

    /// <summary>Called after each frame.</summary>
    public void Write()
    {
        // Stands before the checks below, so that darkness and loading are counted without a
        // usable camera too.
        WriteLight();
        // If anything is missing or the camera is blending, _next stays as it is, so the next
        // frame tries again. IsHidden keeps its old value meanwhile.
        if (host.Time.RealNow < _next || host.Cameras.Main is not { } lens || host.World.Find<PlayerManager>() is not { IsActiveAndEnabled: true } player
            || lens.Get<CameraBrain>()?.Shot?.Get<CombatCenteredCamera>() is not { } rig || rig.Get<CameraObstacleHandler>() is not { } obstacles || lens.Get<CameraBrain>()!.IsBlending)
        {
            return;
        }

        _next = host.Time.RealNow + Between;
        Vector3 eye = lens.View.Position, body = player.Transform.Position + Vector3.UnitY * Chest, sight = body - eye;
        // A fight in a room is still a "fight"; "room" means a room without one.
        string kind = rig.IsInCombatMode ? "fight" : rig.IsInRoom ? "room" : "street";
        // In a room the walls aren't judged, and IsHidden stays what it was before.
        if (!rig.IsInRoom)
        {
            (float near, float things, float roof) = Walls(lens, sight.Length());
            // Once Opened reaches a half, a wall in the line of sight no longer counts as hiding
            // him; such a look goes to "all before him gone" instead.
            IsHidden = obstacles.Opened < 0.5f && host.Physics.Ray(eye, sight, sight.Length(), Layers.Walls, out _);
            Note($"{kind}, hole in a wall", IsHidden, player);
            Note($"{kind}, he fills the picture", sight.Length() < Fills, player);
            Note($"{kind}, all before him gone", obstacles.Opened >= 0.5f, player);
            Note($"{kind}, walls near the lens", near > TooMuch, player);
            Note($"{kind}, walls and things before the lens", things > TooMuch, player);
            Note($"{kind}, underside of a roof", roof > DarkRoof, player);
        }

        if (!rig.IsInCombatMode)
        {
            _along.Clear();
            host.World.FindAll(_along);
            // Without a companion nothing is noted here, so these totals hold just the looks with
            // one about.
            if (_along.Exists(static other => other is not EnemyAI))
            {
                Note($"{kind}, a companion before him or the lens", IsCovered(eye, player), player);
                Note($"{kind}, a companion before him or the lens who is drawn", IsCovered(eye, player, true), player);
                if (_places.Offered is { } wanted && Vector3.Distance(wanted.Transform.Position, player.Transform.Position) < SeenWithin)
                {
                    Note($"{kind}, a companion before what he turns to", IsBefore(eye, wanted.Transform), player);
                }
            }
        }

        if (rig is { IsInCombatMode: true, Opponent: { } opponent })
        {
            Note("fight, opponent hidden", Hides(eye, body, opponent + Vector3.UnitY * Chest), player);
            // One value out of bounds is enough: an opponent at X 0.9 is at the rim, and so is one
            // whose Z is zero or less.
            Vector3 at = lens.WorldToShare(opponent + Vector3.UnitY * Chest);
            Note("fight, opponent at the rim", at is not { X: > 0.17f and < 0.83f, Y: > 0.1f and < 0.9f, Z: > 0f }, player);
        }
        else if (!rig.IsInCombatMode && _places.Offered is { interactionType: InteractionType.DIALOGUE } place)
        {
            Note($"{kind}, partner hidden", Hides(eye, body, place.Transform.Position + Vector3.UnitY * Chest), player);
        }
    }

    /// <summary>Whether somebody who goes along stands between the lens and a place.</summary>
    private bool IsBefore(Vector3 eye, Transform wanted) => _along.Exists(other => other is not EnemyAI && other.Transform != wanted && wanted.Parent != other.Transform
        && Vector3.Distance(Maths.Level(other.Transform.Position), Maths.Level(eye)) < Vector3.Distance(Maths.Level(wanted.Position), Maths.Level(eye)) - HalfWidth && Hides(eye, other.Transform.Position, wanted.Position));

    /// <summary>Whether somebody who goes along makes one clump with him, or stands before the lens.</summary>
    private bool IsCovered(Vector3 eye, PlayerManager player, bool isDrawn = false)
    {
        Vector3 sight = Maths.Level(player.Transform.Position - eye), ahead = Maths.Normalize(sight);
        return _along.Exists(other =>
        {
            Vector3 way = Maths.Level(other.Transform.Position - eye);
            // The way to the other is split into the part towards the player and the part beside
            // that line.
            float along = Vector3.Dot(way, ahead), aside = (way - ahead * along).Length();
            // The lane widens with distance. With the player 4 m away, somebody 2 m along covers
            // him when less than 0.3 m aside, and level with him when less than 0.55 m. The extra
            // metre takes in whoever stands close behind him.
            return other is not EnemyAI && !(isDrawn && other.GetBelow<PersonFigure>(true) is { IsInTheWay: true }) && along > 0.5f && along < sight.Length() + 1f && aside < 0.5f * along / sight.Length() + 0.05f;
        });
    }

    private void WriteLight()
    {
        // Hides the field of the same name within this method; the texts below rely on each look
        // standing for a tenth of a second.
        const double Between = 0.1;
        if (host.Time.RealNow < _nextLight || host.World.Find<PlayerManager>() is not { } player)
        {
            return;
        }

        _nextLight = host.Time.RealNow + Between;
        Note("tenths of a second, loading", _game.IsLoading, player);
        string? cover = Covering();
        Note("tenths of a second, dark", cover != null, player);
        if (cover != null)
        {
            // Noted just when it happens, so both numbers of this line are equal.
            Note($"tenths of a second, dark by {cover}", true, player);
        }
    }

    /// <summary>The canvas that takes most of the light away, if much is missing.</summary>
    private string? Covering()
    {
        DrawList list = _interface.Draw();
        Vector2 size = _interface.ScreenSize;
        // Starts as full light and is dimmed or tinted by one shape after another, in the order of
        // the list.
        float light = 1f;
        int darkest = -1;
        foreach (CanvasRange canvas in list.Canvases)
        {
            foreach (ref readonly Shape shape in list.Shapes.Slice(canvas.FirstShape, canvas.ShapeCount))
            {
                // Only a shape that spans the screen to within a pixel can darken all of it. M11
                // and M22 scale its area to the drawn size.
                if (canvas.IsInWorld || shape.Area.Width * shape.Place.M11 < size.X - 1f || shape.Area.Height * shape.Place.M22 < size.Y - 1f)
                {
                    continue;
                }

                // If top and bottom differ, the more transparent one counts. Other kinds of shape
                // take no light.
                float cover = shape.Kind is ShapeKind.Box or ShapeKind.Held ? MathF.Min(shape.Top >> 24, shape.Bottom >> 24) / 255f : 0f;
                // Black with an alpha of 204 covers 0.8 and leaves 0.2 of full light; white with
                // the same alpha leaves 1, so a bright cover isn't dark.
                float left = light * (1f - cover) + cover * MathF.Max(shape.Top & 255, MathF.Max(shape.Top >> 8 & 255, shape.Top >> 16 & 255)) / 255f;
                // Keeps the last canvas that took more than a tenth with one shape. If faint ones
                // merely add up, it stays -1.
                darkest = left < light - 0.1f ? canvas.Canvas : darkest;
                light = left;
            }
        }

        _canvases.Clear();
        host.World.FindAll(_canvases);
        return light < 1f - Dark ? _canvases.Find(canvas => canvas.Id == darkest)?.Object.Name ?? "?" : null;
    }

    private static bool Hides(Vector3 eye, Vector3 body, Vector3 other)
    {
        // Each body reaches HalfWidth over its distance to either side, as an angle. At 2 m and 4
        // m that is 0.1 + 0.05 = 0.15 radians, so they overlap below about 8.6 degrees. Who is
        // nearer isn't asked here; IsBefore checks that itself.
        Vector3 him = Maths.Level(body - eye), whom = Maths.Level(other - eye);
        return Maths.Angle(him, whom) * Maths.DegreesToRadians < HalfWidth / him.Length() + HalfWidth / whom.Length();
    }

    /// <summary>The shares of the picture that walls right before the lens, whatever stands nearer than the player, and undersides of roofs fill.</summary>
    private (float Near, float Things, float Roof) Walls(SceneCamera lens, float distance)
    {
        // Walls is a mask already, while the others are layer numbers and need the shift.
        const int Standing = Layers.Walls | (1 << Layers.Fence) | (1 << Layers.Furniture) | (1 << Layers.Prop);
        // The ray ends at four fifths of the way, so what stands right beside the player doesn't
        // count.
        const float Before = 0.8f;
        int near = 0, things = 0, roof = 0;
        Vector2 window = host.Cameras.WindowSize;
        for (int i = 0; i < Columns * Rows; i++)
        {
            // Aims through the middle of each cell: i = 13 is column 1, row 1, at 1.5/12 and 1.5/7
            // of the window.
            Vector3 way = Maths.Normalize(lens.WindowToWorld(new Vector2((i % Columns + 0.5f) / Columns, (i / Columns + 0.5f) / Rows) * window, 1f) - lens.View.Position);
            // A ray that goes down and meets a surface facing up has found the ground, which is in
            // nobody's way.
            if (host.Physics.Ray(lens.View.Position, way, 30f, Layers.Walls | (1 << Layers.Fence), out Hit hit) && (way.Y > 0f || hit.Normal.Y < 0.7f))
            {
                near += hit.Distance < distance * Near ? 1 : 0;
                // The absolute value takes a level surface whichever way its normal points.
                roof += way.Y > 0f && MathF.Abs(hit.Normal.Y) > 0.5f ? 1 : 0;
            }

            things += host.Physics.Ray(lens.View.Position, way, distance * Before, Standing, out Hit thing) && thing.Normal.Y < 0.7f ? 1 : 0;
        }

        // Without the casts whole numbers would be divided, and a share below 1 would become 0.
        return (near / (float)(Columns * Rows), things / (float)(Columns * Rows), roof / (float)(Columns * Rows));
    }

    private void Note(string what, bool isSo, PlayerManager player)
    {
        const int Most = 12;
        const double Apart = 3.0;
        (int count, int of, List<string> where) = _found.GetValueOrDefault(what, (0, 0, []));
        // The count goes on when no place is kept. A question without an entry reads as 0, so
        // nothing is written down in the first 3 s of the clock.
        if (isSo && where.Count < Most && host.Time.RealNow > _lastNoted.GetValueOrDefault(what) + Apart)
        {
            _lastNoted[what] = host.Time.RealNow;
            Vector3 place = player.Transform.Position;
            where.Add(string.Create(CultureInfo.InvariantCulture, $"{host.Time.RealNow:0} s at {place.X:0.0} {place.Y:0.0} {place.Z:0.0}, {player.Get<PlayerCameraController>()?.GetYaw():0}°"));
        }

        // The tuple is a copy and has to be put back, or the new counts would be lost.
        _found[what] = (count + (isSo ? 1 : 0), of + 1, where);
    }
}
