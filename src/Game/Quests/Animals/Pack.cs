using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core.Audio;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Quests.Animals;

/// <summary>
/// Dogs who come when they are called, follow for a moment, and sit down where they should: at its own place, each beside the one
/// before. One turns his back until the others sit there and he is asked properly. Calls: when=rules, call, please, half, last, and a number, or its word, for each who sits.
/// </summary>
public sealed class Pack : StepPart
{
    private const double BetweenCalls = 1.0;

    /// <summary>Room for each who sits, and how many make a row.</summary>
    private const float Seat = 0.95f;
    private const int InRow = 7;

    /// <summary>How many have to sit there, how near, how far away they hear him, and for how long they follow.</summary>
    public int dogs = 3;
    public float within = 4f;
    public float hears = 25f;
    public float follows = 5f;

    /// <summary>So many metres to both sides of its place count too: the shade of a roof is as long as the house.</summary>
    public float along;

    /// <summary>Whether they know the way, and nobody has to walk ahead of them.</summary>
    public bool goByThemselves;

    public string prompt = "WORK_CALL";
    public string lastPrompt = "WORK_PLEASE";
    public string sound = "Whistle";

    [Inject] private AudioManager _audio = null!;

    private readonly List<Dog> _all = [];
    private readonly HashSet<Dog> _seated = [];
    private double _calledAt = double.NegativeInfinity;
    private int _restored;
    private bool _wasAsked, _areGoing;

    public int Seated => _seated.Count;

    /// <summary>Who doesn't come as long as there are others to call.</summary>
    private Dog? Stubborn
    {
        get
        {
            for (int i = _all.Count - 1; i >= 0 && Seated < dogs - 1; i--)
            {
                if (!_seated.Contains(_all[i]))
                {
                    return _all[i];
                }
            }

            return null;
        }
    }

    /// <summary>Where the next dog lies, until one comes along.</summary>
    public override Transform? Target => _all.Exists(static dog => dog.IsAlive() && dog.Follows) ? null : NearestAway(Stubborn)?.Transform;

    /// <summary>Only where one of those who don't sit yet can hear him.</summary>
    internal override bool IsOffered => !_areGoing && (Player is not { } player || NearestAway() is not { } next || Vector3.Distance(next.Transform.Position, player.Transform.Position) < hears);

    internal override bool HasKey => Seated < dogs;

    internal override bool OnKey()
    {
        if (Time.Now - _calledAt < BetweenCalls || Player is not { } player)
        {
            return false;
        }

        _calledAt = Time.Now;
        _audio.PlaySFXAtPosition(sound, player.Transform.Position);
        bool isLast = Seated == dogs - 1;
        Say(isLast && _wasAsked ? "please" : "call");
        if (isLast && !_wasAsked)
        {
            _wasAsked = true;
            Say("last");
            Thing.Offer(lastPrompt);
            NearestAway()?.TurnAway(player.Transform.Position);
            return true;
        }

        Look();
        Dog? stubborn = Stubborn;
        bool isHeard = false;
        foreach (Dog dog in _all)
        {
            if (dog != stubborn && !_seated.Contains(dog) && Vector3.Distance(dog.Transform.Position, player.Transform.Position) < hears)
            {
                isHeard = true;
                _areGoing = goByThemselves;
                if (goByThemselves)
                {
                    dog.Send(Transform.Position);
                }
                else
                {
                    dog.Come(follows);
                }
            }
        }

        if (!isHeard)
        {
            stubborn?.TurnAway(player.Transform.Position);
        }

        return true;
    }

    protected override void OnStart() => Thing.Offer(prompt);

    protected override void OnFrame()
    {
        base.OnFrame();
        if (!Step.IsOpen || !HasKey)
        {
            return;
        }

        Look();
        foreach (Dog dog in _all)
        {
            if (_restored > 0 && !_seated.Contains(dog))
            {
                _restored--;
                dog.Transform.Position = SeatOf(Seated);
                _seated.Add(dog);
            }
            else if (IsThere(dog) && _seated.Add(dog))
            {
                dog.Stay();
                dog.Send(SeatOf(Seated - 1));
                Sit();
            }
        }
    }

    private bool IsThere(Dog dog)
    {
        Vector3 place = Transform.PointToLocal(dog.Transform.Position);
        return new Vector2(place.X, MathF.Max(0f, MathF.Abs(place.Z) - along)).Length() < within;
    }

    private protected override void OnBegun()
    {
        _areGoing = false;
        Say("rules");
    }

    private protected override void OnRestored(int done) => _restored = Math.Min(done, dogs - 1);

    /// <summary>From the middle to both sides, row behind row.</summary>
    private Vector3 SeatOf(int dog)
    {
        int beside = dog % InRow;
        return Transform.PointToWorld(new Vector3((beside + 1) / 2 * (beside % 2 == 0 ? Seat : -Seat), 0f, -Seat * (dog / InRow)));
    }

    private void Sit()
    {
        if (!Say(Seated) && Seated == dogs / 2)
        {
            Say("half");
        }

        if (Seated < dogs)
        {
            Step.Count();
        }
        else
        {
            Finish();
        }
    }

    private Dog? NearestAway(Dog? except = null)
    {
        Dog? nearest = null;
        foreach (Dog dog in _all)
        {
            if (dog != except && dog.IsAlive() && !_seated.Contains(dog) && (nearest == null || Away(dog) < Away(nearest)))
            {
                nearest = dog;
            }
        }

        return nearest;

        float Away(Dog dog) => Player is { } player ? Vector3.DistanceSquared(dog.Transform.Position, player.Transform.Position) : 0f;
    }

    private void Look()
    {
        _all.Clear();
        World.FindAll(_all);
    }
}
