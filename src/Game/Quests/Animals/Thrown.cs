using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Quests.Animals;

/// <summary>
/// Something that the player throws with the interact key. The nearest animal that fetches runs after it, and comes back with
/// something else, or with somebody who was standing there. What is said then is the step's own call.
/// </summary>
public sealed class Thrown : StepPart
{
    private const float FliesForSeconds = 0.8f, ArcHeight = 2.6f, HandHeight = 1.3f, SpinsDegrees = 900f;
    private const float SeenWithinMetres = 30f, HeelMetres = 1.3f;

    /// <summary>Longer than this nobody waits for anybody.</summary>
    private const float LongestWaitSeconds = 16f;

    /// <summary>What flies, and how far: to where he looks, or to whoever is to be brought.</summary>
    public SceneObject? look;
    public float far = 9f;

    /// <summary>What comes back each time: a thing that the animal's mouth has, or somebody by his id.</summary>
    public List<string> brings = [];

    [Inject] private AudioManager _audio = null!;

    private Vector3 _from, _to;
    private double _thrownAt = double.PositiveInfinity;
    private bool _hasLanded, _isBack;
    private Dog? _dog;
    private QuestPerson? _person;
    private string _fetched = "";

    /// <summary>Whether somebody is on his way.</summary>
    public bool IsFlying => _thrownAt < double.PositiveInfinity && !_isBack;

    public override bool IsInHand => IsFlying;

    internal override bool IsOffered => !IsFlying;

    internal override bool HasKey => !_isBack;

    internal override bool OnKey()
    {
        if (IsFlying || Player is not { } player)
        {
            return false;
        }

        Vector3 ahead = Vector3.Transform(Vector3.UnitZ, Maths.Turn(player.Get<PlayerCameraController>()?.GetYaw() ?? player.Transform.Yaw));
        _fetched = brings.Count > 0 ? brings[Math.Min(Step.Progress?.current ?? 0, brings.Count - 1)] : "";
        _person = FindPerson();
        _from = player.Transform.Position + Vector3.UnitY * HandHeight;
        _to = _person != null ? BodyOf(_person).Position + BodyOf(_person).Forward : player.Transform.Position + ahead * far;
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

        float flown = MathF.Min(1f, (float)(Time.Now - _thrownAt) / FliesForSeconds);
        if (look != null)
        {
            look.Transform.Position = Vector3.Lerp(_from, _to, flown) + Vector3.UnitY * (ArcHeight * 4f * flown * (1f - flown));
            look.Transform.Rotation = Maths.Turn(0f, flown * SpinsDegrees);
        }

        if (!_hasLanded && flown >= 1f)
        {
            _hasLanded = true;
            _dog = Nearest();
            _dog?.Fetch(_to, _fetched);
        }

        if (_dog is { HasFetched: true } && look is { ActiveSelf: true })
        {
            look.SetActive(false);
            _person?.clips?.Play(Host.Animation.ClipOf("run"), ClipTransition.UsualFade);
        }

        Accompany();
        if (_hasLanded && (_dog is not { IsFetching: true } || Time.Now - _thrownAt > LongestWaitSeconds))
        {
            _isBack = true;
            _person?.clips?.Play(_person.rest);
            Finish();
        }
    }

    private protected override void OnInterrupted() => (_thrownAt, _isBack) = (double.PositiveInfinity, false);

    private Dog? Nearest()
    {
        List<Dog> all = [];
        World.FindAll(all);
        return all.Where(dog => dog.fetches && Vector3.Distance(dog.Transform.Position, Transform.Position) < SeenWithinMetres)
            .MinBy(dog => Vector3.DistanceSquared(dog.Transform.Position, Transform.Position));
    }

    private QuestPerson? FindPerson()
    {
        List<QuestPerson> people = [];
        World.FindAll(people);
        return people.Find(person => person.Who == _fetched && Vector3.Distance(person.Transform.Position, Transform.Position) < SeenWithinMetres);
    }

    private static Transform BodyOf(QuestPerson person) => person.Transform.Parent ?? person.Transform;

    /// <summary>Whoever is brought walks where the animal has walked.</summary>
    private void Accompany()
    {
        if (_person is { IsDestroyed: false } person && _dog is { HasFetched: true, IsFetching: true } dog)
        {
            Transform body = BodyOf(person);
            Vector3 way = dog.Transform.Position - body.Position;
            body.Position += way * MathF.Max(0f, 1f - HeelMetres / MathF.Max(way.Length(), 0.01f));
            body.Rotation = Maths.Turn(Maths.Yaw(Maths.Level(way)));
        }
    }
}
