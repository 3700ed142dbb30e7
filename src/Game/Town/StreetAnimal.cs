using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation.Animals;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Town;

/// <summary>
/// An animal that lives in the street: it does what it likes around its place, greets whoever comes near or keeps away from
/// him, and wants nothing to do with a fight. Birds fly off and come back when nobody looks.
/// </summary>
public sealed class StreetAnimal : Component
{
    private const float AwakeWithinMetres = 50f, TurnsDegrees = 300f;

    /// <summary>It keeps that far from a fight, flees so far, and steps aside for whoever comes too near.</summary>
    private const float FightRoom = 6f, FleeingMetres = 7f, ElbowroomMetres = 0.55f, StepAsideSpeed = 1.2f;

    /// <summary>How a bird rises: metres a second, and for how long one still sees it.</summary>
    private const float FlightSpeed = 4.5f, ClimbSpeed = 3.2f, FlightSeconds = 2.4f, FadeSeconds = 0.7f;

    private const float ShortestActSeconds = 4f, LongestActSeconds = 11f, SecondsBetweenGreetings = 12f, HearsWithin = 2.3f;

    /// <summary>How many times the height of its hips it goes in a second, when it strolls and when it flees.</summary>
    private const float StrollsAt = 1.6f, FleesAt = 9f;

    /// <summary>What it does at its place, in any order.</summary>
    public List<string> does = ["beast_stand"];

    /// <summary>What it does when somebody comes near whom it likes; nothing for who doesn't care.</summary>
    public string greets = "";
    public string walks = "beast_walk", trots = "beast_trot", runs = "beast_run";

    /// <summary>How far it strolls from its place, and how near somebody may come before it goes.</summary>
    public float roams;
    public float shy;
    public float notices = 2.6f;
    public bool flies;

    /// <summary>Heard when it greets or takes off.</summary>
    public string sound = "";

    /// <summary>Whether it is at home after dark.</summary>
    public bool sleepsAtNight;

    [Inject] private IPlayerService _players = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private Sight _sight = null!;

    private AnimalFigure _figure = null!;
    private Footpath _way = null!;
    private Vector3 _home, _flight;
    private float _yaw, _speed;
    private double _until, _flownAt = double.NegativeInfinity, _nextGreeting;
    private bool _isAway;

    /// <summary>Whether it is in the air, or gone.</summary>
    public bool IsAway => _isAway;

    protected override void OnWake()
    {
        _figure = Get<AnimalFigure>()!;
        _way = new Footpath(this, TurnsDegrees);
        (_home, _yaw) = (Transform.Position, Transform.Yaw);
    }

    protected override void OnFrame()
    {
        if (_players.PlayerTransform is not { } player)
        {
            return;
        }

        Vector3 away = Maths.Level(Transform.Position - player.Position);
        float distance = away.Length();
        bool isNear = distance < AwakeWithinMetres;
        if (_figure.Enabled != isNear)
        {
            _figure.Enabled = isNear;
        }

        if (_isAway)
        {
            Fly(player.Position);
        }
        else if (isNear)
        {
            Live(away, distance);
        }
    }

    /// <summary>Whoever speaks to it is heard and greeted, also on its way; a bird would rather be off.</summary>
    internal bool Answer(Vector3 speaker)
    {
        if (_isAway || Maths.Level(speaker - Transform.Position).Length() > HearsWithin || MathF.Abs(speaker.Y - Transform.Position.Y) > HearsWithin)
        {
            return false;
        }

        if (flies)
        {
            Leave(Transform.Position - speaker);
            return true;
        }

        if (greets.Length > 0 && _speed <= _figure.HipsHeight * StrollsAt)
        {
            _way.Clear();
            (_speed, _until) = (0f, Time.Now + ShortestActSeconds);
            _figure.Play(greets);
        }

        _nextGreeting = Time.Now + SecondsBetweenGreetings;
        Say();
        return true;
    }

    private void Live(Vector3 away, float distance)
    {
        if (distance < (_fights.IsCombatModeEnabled ? MathF.Max(shy, FightRoom) : shy) && _speed <= _figure.HipsHeight * StrollsAt)
        {
            Leave(away);
        }
        else if (sleepsAtNight && _time.CurrentTimeOfDay == TimeOfDay.Night && !_sight.Sees(Transform.Position))
        {
            GoAway();
            return;
        }

        if (!_way.IsOver)
        {
            _way.Go(_speed);
            _figure.Go(_speed, walks, trots, runs);
            return;
        }

        (_speed, _figure.Speed) = (0f, 1f);
        if (distance < ElbowroomMetres)
        {
            // Nobody walks through a dog.
            Transform.Position += Maths.Normalize(away == Vector3.Zero ? Transform.Right : away) * (StepAsideSpeed * Time.FrameTime);
        }

        if (greets.Length > 0 && distance < notices && Time.Now >= _nextGreeting)
        {
            _nextGreeting = Time.Now + SecondsBetweenGreetings;
            _until = Time.Now + Host.ShowChance.Between(ShortestActSeconds * 0.6f, ShortestActSeconds);
            _figure.Play(greets);
            Say();
        }
        else if (Time.Now >= _until)
        {
            GoOn();
        }
    }

    /// <summary>The next thing it likes to do, here or a few steps on.</summary>
    private void GoOn()
    {
        _until = Time.Now + Host.ShowChance.Between(ShortestActSeconds, LongestActSeconds);
        if (roams > 0f && Host.ShowChance.Happens(0.5f)
            && _way.SetOut(_home + Vector3.Transform(Vector3.UnitZ * Host.ShowChance.Between(roams * 0.3f, roams), Maths.Turn(Host.ShowChance.Between(0f, 360f)))))
        {
            _speed = _figure.HipsHeight * StrollsAt;
            return;
        }

        _figure.Play(does[Host.ShowChance.Whole(0, does.Count)]);
    }

    private void Leave(Vector3 away)
    {
        away = away == Vector3.Zero ? Transform.Forward : Maths.Normalize(away);
        if (flies)
        {
            Say();
            _flight = Vector3.Transform(away, Maths.Turn(Host.ShowChance.Between(-50f, 50f)));
            (_flownAt, _isAway) = (Time.Now, true);
            _way.Clear();
            _figure.Play("bird_flap", 0.1f);
            return;
        }

        _way.Clear();
        if (_way.SetOut(Transform.Position + away * FleeingMetres) || _way.SetOut(Transform.Position + Vector3.Transform(away, Maths.Turn(70f)) * FleeingMetres))
        {
            _speed = _figure.HipsHeight * FleesAt;
        }
    }

    private void Fly(Vector3 player)
    {
        float since = (float)(Time.Now - _flownAt);
        if (since < FlightSeconds)
        {
            Transform.Position += (_flight * FlightSpeed + Vector3.UnitY * (ClimbSpeed + since)) * Time.FrameTime;
            Transform.Yaw = Maths.MoveTowardAngle(Transform.Yaw, Maths.Yaw(_flight), TurnsDegrees * Time.FrameTime);
            _figure.Presence = Maths.Clamp01((FlightSeconds - since) / FadeSeconds);
        }
        else if (Time.Now >= _until && !(sleepsAtNight && _time.CurrentTimeOfDay == TimeOfDay.Night) && !_fights.IsCombatModeEnabled
            && Vector3.Distance(player, _home) > shy * 3f && !_sight.Sees(_home))
        {
            _isAway = false;
            Transform.Place(_home, Maths.Turn(_yaw));
            _figure.Presence = 1f;
            GoOn();
        }
        else if (_figure.Presence > 0f)
        {
            GoAway();
        }
    }

    private void GoAway()
    {
        const double Longest = 20.0;
        (_isAway, _flownAt, _until) = (true, double.NegativeInfinity, Time.Now + Longest);
        _figure.Presence = 0f;
    }

    private void Say()
    {
        if (sound.Length > 0)
        {
            _audio.PlaySFXAtPosition(sound, Transform.Position, Transform);
        }
    }
}
