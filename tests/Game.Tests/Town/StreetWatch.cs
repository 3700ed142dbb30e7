using System.Numerics;
using Corvane.Engine.Cameras;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Tests.Town;

/// <summary>Looks at everybody in the street after each frame and writes down what no living person does.</summary>
internal sealed class StreetWatch(LivingStreet street)
{
    /// <summary>Somebody on a kerb stands with one foot above and one below.</summary>
    private const float Kerb = 0.17f;

    private readonly Dictionary<AmbientNPC, Vector3> _before = [];
    private bool _hasLooked;

    public SortedDictionary<string, string> Faults { get; } = [];

    public HashSet<AmbientNPC> Seen { get; } = [];

    /// <summary>Frames in which walkers stood inside each other, as a share of all frames and walkers.</summary>
    public float Crush => _crushed / (float)Math.Max(1, _looks);

    private int _crushed;
    private int _looks;

    public void Look()
    {
        List<AmbientNPC> people = [.. street.People.Where(person => person.Object.IsActive)];
        foreach ((AmbientNPC person, Vector3 place) in _before)
        {
            if (!person.Object.IsActive && IsPlain(place))
            {
                Note("vanishes", person, place);
            }
        }

        foreach (AmbientNPC person in people)
        {
            Vector3 place = person.Transform.Position;
            if (_before.TryGetValue(person, out Vector3 before))
            {
                if (Vector3.Distance(before, place) > 0.1f)
                {
                    Note("jumps", person, place);
                }
            }
            else if (_hasLooked && person.Figure!.Presence > 0.1f && IsPlain(place))
            {
                Note("appears", person, place);
            }

            if (IsPlain(place))
            {
                Seen.Add(person);
            }

            // A stall is one solid thing, and its vendor stands in it; shops have floors of their own, which nobody else walks on.
            if (person.CurrentState != AmbientNPCState.Sit && person.PinnedAnchor is not (PoseAnchor { isStall: true } or PoseAnchor { closesAtNight: true }))
            {
                LookCloser(person, place, people);
            }
        }

        if (people.Select(person => person.Figure!.Person).Distinct().Count() != people.Count)
        {
            Faults.TryAdd("twins", "Two look the same.");
        }

        _before.Clear();
        people.ForEach(person => _before.Add(person, person.Transform.Position));
        _hasLooked = true;
    }

    /// <summary>How many are in the picture now, no farther away than so many metres.</summary>
    public int CountSeenWithin(float distance)
    {
        Vector3 eye = street.Host.Cameras.Main!.Transform.Position;
        return _before.Values.Count(place => Vector3.Distance(place, eye) < distance && IsPlain(place));
    }

    private void LookCloser(AmbientNPC person, Vector3 place, List<AmbientNPC> people)
    {
        PhysicsWorld physics = street.Host.Physics;
        if (!physics.Ray(place + Vector3.UnitY * 0.9f, -Vector3.UnitY, 3f, Layers.Ground, out Hit ground) || MathF.Abs(ground.Distance - 0.9f) > Kerb)
        {
            Note("floats", person, place);
        }

        // At the hips, where parked scooters are too.
        if (physics.TouchesSphere(place + Vector3.UnitY * 0.7f, 0.15f, Layers.Closed))
        {
            Note("walks through something solid", person, place);
        }

        _looks++;
        _crushed += people.Exists(other => other != person && Vector3.Distance(other.Transform.Position, place) < 0.35f) ? 1 : 0;
    }

    /// <summary>Whether his chest is in the picture with nothing before it.</summary>
    private bool IsPlain(Vector3 place)
    {
        SceneCamera camera = street.Host.Cameras.Main!;
        Vector3 chest = place + Vector3.UnitY * 1.2f, eye = camera.Transform.Position;
        Vector3 share = camera.WorldToShare(chest);
        return share is { Z: > 0f and < 120f, X: > 0f and < 1f, Y: > 0f and < 1f } && !street.Host.Physics.Ray(eye, chest - eye, Vector3.Distance(eye, chest), Layers.Cover, out _);
    }

    private void Note(string what, AmbientNPC person, Vector3 place) =>
        Faults.TryAdd(what, $"{person.Name} ({person.CurrentState}) {what} at {place.X:0.0}, {place.Y:0.00}, {place.Z:0.0} in frame {street.Host.Time.FrameNumber}.");
}
