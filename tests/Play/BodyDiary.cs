/*
 * Samples the picture four times a second and keeps a tally of figures that overlap each other,
 * stand in things, sink into or float above the ground, or stand large before the player. Write is
 * to be called after each frame; it gathers the visible figures and puts each through the checks.
 * Note records a fault by name, with its time and place, and adds to its cause, while Count adds
 * only to the cause and leaves the picture unspoilt. Causes and Pages turn these tallies into text
 * at any time.
 */
using System.Globalization;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Cameras;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters;
using Corvane.Game.Fighters.Allies;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;
using Corvane.Game.Town.Crowd;

namespace Corvane.Play;

/// <summary>Writes down who was seen standing in whom or in what, above the ground or in it, or so near before the player that he filled the picture, and for how long.</summary>
public sealed class BodyDiary(Host host)
{
    /// <summary>
    /// Seconds between two looks. Pages also takes each note for this long, so six notes read as
    /// 1.5 s.
    /// </summary>
    private const double Between = 0.25;
    /// <summary>
    /// Metres: how far from the lens a person is still looked at, how near two are in each other,
    /// how much their heights may differ, the radius of the probe for things, and the height of a
    /// chest.
    /// </summary>
    private const float Seen = 16f, Touch = 0.42f, SameFloor = 0.6f, Inside = 0.1f, Chest = 1.1f;

    /// <summary>Where a standing body is looked at for what it stands in, and a sitting one, above the seat.</summary>
    private static readonly float[] s_standing = [0.45f, 0.75f, Chest], s_sitting = [0.95f];

    /// <summary>The player and his friends seem to touch whom or what is nearer than this; it counts among the causes, and spoils no picture.</summary>
    private const float Near = 0.7f, Brushes = 0.45f;

    /// <summary>An ankle on flat ground is so high, and so much above or below it shows.</summary>
    private const float Ankle = 0.09f, Shows = 0.06f;

    /// <summary>Who is nearer to the lens than this share of the player's way to it looks large; nearer than so many metres he isn't drawn.</summary>
    private const float Large = 0.8f, Drawn = 3f;

    private readonly List<PersonFigure> _people = [];
    /// <summary>
    /// The key is the full text with names; First keeps the time and place of the first note only.
    /// </summary>
    private readonly Dictionary<string, (int Count, string First)> _found = [];
    private readonly Dictionary<string, int> _causes = [];
    /// <summary>
    /// Shared by the sphere checks, each of which overwrites it; the first hit is the one that gets
    /// named.
    /// </summary>
    private readonly Collider[] _solids = new Collider[4];
    private readonly DialogueNotices _talks = host.Services.Resolve<DialogueNotices>()!;
    private double _next;
    private int _looks, _spoilt;

    /// <summary>What went wrong in how many of the pictures, by kinds.</summary>
    public string Causes => string.Join(Environment.NewLine, _causes.OrderByDescending(static cause => cause.Value).Select(cause => $"{cause.Value,5} of {_looks}  {cause.Key}"));

    /// <summary>In how many of a hundred pictures there was something, and what, the longest first.</summary>
    public string Pages => string.Create(CultureInfo.InvariantCulture, $"{100.0 * _spoilt / Math.Max(1, _looks):0.0} % of {_looks}") + Environment.NewLine
        + string.Join(Environment.NewLine, _found.OrderByDescending(static found => found.Value.Count).Select(static found => string.Create(CultureInfo.InvariantCulture, $"{found.Value.Count * Between,5:0.0} s  {found.Key}  ({found.Value.First})")));

    /// <summary>Called after each frame.</summary>
    public void Write()
    {
        // Without a main camera the next time isn't moved on, so it tries again in the following
        // frame.
        if (host.Time.RealNow < _next || host.Cameras.Main is not { } lens)
        {
            return;
        }

        _next = host.Time.RealNow + Between;
        _people.Clear();
        host.World.FindAll(_people);
        _people.RemoveAll(person => person is not { IsActiveAndEnabled: true, Presence: > 0.5f } || !IsSeen(lens, person));
        // Compared with the sum at the end, so a look is spoilt once, however many notes it
        // brought.
        int before = _found.Values.Sum(static found => found.Count);
        for (int i = 0; i < _people.Count; i++)
        {
            PersonFigure person = _people[i];
            Vector3 place = person.Transform.Position;
            // Only those later in the list, so each pair is met once.
            foreach (PersonFigure other in _people.Skip(i + 1))
            {
                Vector3 between = other.Transform.Position - place;
                float gap = Maths.Level(between).Length();
                // Two on different floors don't touch, and two figures under the same top are one
                // body.
                if (MathF.Abs(between.Y) > SameFloor || Top(person) == Top(other))
                {
                    continue;
                }

                // The player at 0.3 m from a passer-by is noted. At 0.5 m it is only counted as
                // close, and not at all during a talk, nor between two strangers.
                if (gap < Touch)
                {
                    Note($"{KindOf(person)} in {KindOf(other)}", $"{NameOf(person)} in {NameOf(other)}", place);
                }
                else if (gap < Near && _talks.Running == null && (IsOurs(person) || IsOurs(other)))
                {
                    Count($"{KindOf(person)} close to {KindOf(other)}");
                }
            }

            if (IsOurs(person) && _talks.Running == null && host.Physics.OverlapSphere(place + Vector3.UnitY * Chest, Brushes, Layers.Closed, _solids) > 0 && !IsPart(_solids[0].Transform, Top(person)))
            {
                Count($"{KindOf(person)} close to a wall");
            }

            foreach (float height in person.IsSeated ? s_sitting : s_standing)
            {
                // One who leans is meant to touch things and is passed over, as are his own
                // colliders. The first height that hits ends the search, so he gets one such note
                // a look.
                if (!person.IsLeaning && host.Physics.OverlapSphere(place + Vector3.UnitY * height, Inside, Layers.Closed | (1 << Layers.Prop), _solids) > 0 && !IsPart(_solids[0].Transform, Top(person)))
                {
                    Note($"{KindOf(person)} in things at {height}", $"{NameOf(person)} in {_solids[0].Transform.Parent?.Object.Name}/{_solids[0].Object.Name} at {height}", place);
                    break;
                }
            }

            LookAtFeet(person, place);
            if (FillsPicture(lens, person))
            {
                Note($"{KindOf(person)} is large", $"{NameOf(person)} is large", place);
            }
        }

        _looks++;
        _spoilt += _found.Values.Sum(static found => found.Count) > before ? 1 : 0;
    }

    private bool FillsPicture(SceneCamera lens, PersonFigure person)
    {
        if (_talks.Running != null || host.World.Find<PlayerManager>() is not { } player || IsPart(person.Transform, player.Transform))
        {
            return false;
        }

        Vector3 forward = Maths.Normalize(Maths.Level(lens.View.Forward)), eye = lens.View.Position;
        // Depth along the level view, not the straight distance. With the player 6 m deep, whoever
        // is between 3 and 4.8 m counts as large.
        float his = Vector3.Dot(person.Transform.Position - eye, forward);
        return his > Drawn && his < Vector3.Dot(player.Transform.Position - eye, forward) * Large;
    }

    private void LookAtFeet(PersonFigure person, Vector3 place)
    {
        const float Knee = 0.5f;
        if (person.Player is not { } body)
        {
            return;
        }

        // Lowest is the smaller distance of the two feet from the ground, deepest the one farthest
        // down. Someone walking with one foot at 0.01 and the other at 0.20 has a lowest of 0.01
        // and isn't floating.
        float lowest = float.MaxValue, deepest = float.MaxValue;
        foreach (Bone bone in (ReadOnlySpan<Bone>)[Bone.LeftFoot, Bone.RightFoot])
        {
            Vector3 foot = body.PointAt(bone, Vector3.Zero);
            // The ray starts half a metre above the foot, so it also finds ground that the foot
            // has sunk below. Where it hits nothing, the foot counts as standing right.
            float above = host.Physics.Ray(foot + Vector3.UnitY * Knee, -Vector3.UnitY, 2f, Layers.Ground | (1 << Layers.Steps), out Hit ground) ? foot.Y - ground.Point.Y - Ankle : 0f;
            (lowest, deepest) = (MathF.Min(lowest, MathF.Abs(above)), MathF.Min(deepest, above));
            // A foot below the ground counts as touching it, so nobody is said to float who has
            // one foot in the ground.
            lowest = above < 0f ? 0f : lowest;
        }

        string clip = body.Current?.Clip?.Name ?? "gaits";
        if (deepest < -Shows)
        {
            Note($"{KindOf(person)}{(person.IsSeated ? " sitting" : "")} with a foot in the ground", $"{NameOf(person)} with a foot {deepest:0.00} in the ground, {clip}", place);
        }
        else if (lowest > Shows && !person.IsSeated)
        {
            Note($"{KindOf(person)} above the ground", $"{NameOf(person)} {lowest:0.00} above the ground, {clip}", place);
        }
    }

    /// <summary>
    /// The first match wins, from the player down to a plain person, so the order decides for
    /// anyone who fits several.
    /// </summary>
    private static string KindOf(PersonFigure person) =>
        person.Object.GetAbove<PlayerManager>() != null ? "player"
        : person.Object.GetAbove<BaseCharacterAI>() is { } fighter ? fighter.GetType().Name
        : person.Object.GetAbove<AmbientNPC>() is { } passer ? $"passer-by {passer.CurrentState}"
        : person.Object.GetAbove<QuestPerson>() != null ? "quest person" : "person";

    /// <summary>Whether he is the player or a friend of his who comes along.</summary>
    private static bool IsOurs(PersonFigure person) => person.Object.GetAbove<PlayerManager>() != null || person.Object.GetAbove<AllyAI>() != null;

    private void Count(string cause) => _causes[cause] = _causes.GetValueOrDefault(cause) + 1;

    /// <summary>
    /// The cause joins all of a kind, while the text with the names gets an entry of its own. The
    /// time and place are used only where that text is new.
    /// </summary>
    private void Note(string cause, string what, Vector3 place)
    {
        Count(cause);
        (int count, string first) = _found.GetValueOrDefault(what, (0, string.Create(CultureInfo.InvariantCulture, $"{host.Time.RealNow:0} s at {place.X:0.0} {place.Y:0.0} {place.Z:0.0}")));
        _found[what] = (count + 1, first);
    }

    /// <summary>
    /// His chest must be within 16 m, in front of the lens and inside the picture's edges; what
    /// stands between isn't asked.
    /// </summary>
    private static bool IsSeen(SceneCamera lens, PersonFigure person)
    {
        Vector3 chest = person.Transform.Position + Vector3.UnitY * Chest;
        return Vector3.Distance(chest, lens.View.Position) < Seen && lens.WorldToShare(chest) is { X: > 0f and < 1f, Y: > 0f and < 1f, Z: > 0f };
    }

    /// <summary>
    /// Climbs the parents until it meets the whole or runs out. The whole counts as part of itself,
    /// and null as part of nothing.
    /// </summary>
    private static bool IsPart(Transform? part, Transform whole)
    {
        while (part != null && part != whole)
        {
            part = part.Parent;
        }

        return part != null;
    }

    private static Transform Top(PersonFigure person) => person.Player?.Transform ?? person.Transform;

    private static string NameOf(PersonFigure person) => $"{person.Person} ({Top(person).Object.Name})";
}
