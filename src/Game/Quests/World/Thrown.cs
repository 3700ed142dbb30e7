using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Core.Audio;

namespace Corvane.Game.Quests.World;

/// <summary>
/// Something that the player throws with the interact key. The nearest animal that fetches runs after it, and comes back with
/// something else, or with somebody who was standing there. What is said then is the step's own call.
/// </summary>
public sealed class Thrown : StepPart
{
    private const float FliesFor = 0.8f, Height = 2.6f, FromHand = 1.3f, Spins = 900f, Near = 30f, Heel = 1.3f, BesideIt = 4f;

    /// <summary>Longer than this nobody waits for anybody.</summary>
    private const float Longest = 16f;

    /// <summary>What flies, and where it lands each time, seen from here.</summary>
    public SceneObject? look;
    public List<Vector3> lands = [];

    /// <summary>What comes back each time: a thing that the animal's mouth has, or somebody by his id.</summary>
    public List<string> brings = [];

    [Inject] private AudioManager _audio = null!;

    private Vector3 _from, _to;
    private double _thrownAt = double.PositiveInfinity;
    private bool _hasLanded, _isBack;
    private Dog? _dog;
    private Transform? _company;
    private ClipPlayer? _legs;

    /// <summary>Whether somebody is on his way.</summary>
    public bool IsFlying => _thrownAt < double.PositiveInfinity && !_isBack;

    public override bool IsInHand => IsFlying;

    internal override bool IsOffered => !IsFlying;

    internal override bool HasKey => !_isBack;

    internal override bool OnKey()
    {
        if (IsFlying || Player is not { } player || lands.Count == 0)
        {
            return false;
        }

        (_from, _to) = (player.Transform.Position + Vector3.UnitY * FromHand, Transform.Position + Vector3.Transform(lands[Turn(lands.Count)], Transform.Rotation));
        (_thrownAt, _hasLanded) = (Time.Now, false);
        player.Transform.Rotation = Maths.Turn(Maths.Yaw(Maths.Level(_to - _from)));
        _audio.PlaySFXAtPosition("Woosh", _from);
        return true;
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (!IsFlying)
        {
            return;
        }

        float flown = MathF.Min(1f, (float)(Time.Now - _thrownAt) / FliesFor);
        if (look != null)
        {
            look.Transform.Position = Vector3.Lerp(_from, _to, flown) + Vector3.UnitY * (Height * 4f * flown * (1f - flown));
            look.Transform.Rotation = Maths.Turn(0f, flown * Spins);
        }

        if (!_hasLanded && flown >= 1f)
        {
            _hasLanded = true;
            _dog = Nearest();
            _dog?.Fetch(_to, brings.Count > 0 ? brings[Turn(brings.Count)] : "");
        }

        if (_dog is { HasFetched: true } && look is { ActiveSelf: true })
        {
            look.SetActive(false);
            FindCompany();
        }

        Accompany();
        if (_hasLanded && (_dog is not { IsFetching: true } || Time.Now - _thrownAt > Longest))
        {
            _isBack = true;
            _legs?.Play(Host.Animation.ClipOf("idle"), ClipTransition.UsualFade);
            Finish();
        }
    }

    private protected override void OnInterrupted() => (_thrownAt, _isBack) = (double.PositiveInfinity, false);

    private int Turn(int count) => Math.Min(Step.Progress?.current ?? 0, count - 1);

    private Dog? Nearest()
    {
        List<Dog> all = [];
        World.FindAll(all);
        return all.Where(dog => dog.fetches && Vector3.Distance(dog.Transform.Position, Transform.Position) < Near)
            .MinBy(dog => Vector3.DistanceSquared(dog.Transform.Position, Transform.Position));
    }

    /// <summary>Whoever stands where it has landed, and is what he brings.</summary>
    private void FindCompany()
    {
        List<QuestPerson> people = [];
        World.FindAll(people);
        if (people.Find(person => person.Who == brings[Turn(brings.Count)] && Vector3.Distance(person.Transform.Position, _to) < BesideIt) is { } person)
        {
            (_company, _legs) = (person.Transform.Parent ?? person.Transform, person.clips);
            _legs?.Play(Host.Animation.ClipOf("run"), ClipTransition.UsualFade);
        }
    }

    /// <summary>He walks where the animal has walked.</summary>
    private void Accompany()
    {
        if (_company is { } body && _dog is { } dog)
        {
            Vector3 way = dog.Transform.Position - body.Position;
            body.Position += way * MathF.Max(0f, 1f - Heel / MathF.Max(way.Length(), 0.01f));
            body.Rotation = Maths.Turn(Maths.Yaw(Maths.Level(way)));
        }
    }
}
