using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Interaction;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;
using Corvane.Game.Talk;
using Corvane.Game.Town;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Quests.Bell;

/// <summary>
/// A whole school runs out into the sun, and the player is it: he catches some of them before everybody has to go in again. It
/// stands at the front of the house and looks into the yard. Its calls: when=caught and when=over.
/// </summary>
public sealed partial class Recess : StepPart
{
    /// <summary>A break needs more people than a street: so many come on top of what a street of this computer holds.</summary>
    private const int AtLeast = 16, FromEntrance = 4;
    private const double BetweenTwo = 0.09;

    /// <summary>So long the break lasts for those who would rather stand.</summary>
    private const double Longest = 75.0;

    /// <summary>So near to the open entrance, and so far to its sides, somebody who walks on walks in.</summary>
    private const float Threshold = 0.6f, HalfEntrance = 1.9f, Inwards = 0.5f;

    /// <summary>Whoever stands beside him when it begins may run first.</summary>
    private const double HeadStart = 1.2;

    /// <summary>He catches nobody who runs into him while he stands: so fast he has to be, or have been so lately.</summary>
    private const float Runs = 0.8f;
    private const double RanLately = 0.3;

    /// <summary>Each one is caught by himself, so that one sees whom, also among many.</summary>
    private const double BetweenCatches = 1.5;

    /// <summary>How high over him the number stands, and how long the arm is out.</summary>
    private const float OverHead = 2f, CountSize = 0.8f, TouchSeconds = 0.5f;
    private static readonly Color s_counts = new(1f, 0.8f, 0.2f, 1f);

    /// <summary>Where the doors are along the front, how far before it their wall stands, and what stands there as soon as they are open.</summary>
    public List<float> doors = [];
    public float wallDepth;
    public AssetKey<Template> door;

    /// <summary>The entrance stands in the middle, so far before the others.</summary>
    public AssetKey<Template> entrance;
    public float entranceDepth;
    public AssetKey<Template> pupil;

    /// <summary>Who goes to school here, and what they do with their freedom.</summary>
    public List<string> people = [];
    public List<string> games = [];

    /// <summary>The talk in which it begins: whoever comes later finds everybody outside.</summary>
    public string talk = "";
    public string sound = "Cheer", caught = "Correct", bell = "SchoolBell";
    public ClipTransition? touches;

    [Inject] private Talks _talks = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private DialogueNotices _notices = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private PlacesInReach _placesInReach = null!;
    [Inject] private CameraShakeDriver _feel = null!;

    private readonly List<Runner> _out = [];
    private readonly List<SceneObject> _doors = [];
    private Runner? _next;
    private bool _hasBegun, _isOver, _hasCaught;
    private double _played, _ranAt = double.NegativeInfinity, _caughtAt = double.NegativeInfinity;
    private Vector3 _stood;

    /// <summary>Passers-by who have been caught, too: nobody in the yard is left out.</summary>
    private readonly HashSet<AmbientNPC> _caughtInPassing = [];

    /// <summary>Whoever is nearest, until he is caught.</summary>
    public override Transform? Target => _next?.Body.Transform;

    public override bool MayLeave => !_hasBegun || _out.Count == 0;

    private int Count => AtLeast + FigurantPool.WalkersAt(Host.Picture.Settings);

    private bool IsPlaying => _hasBegun && !_isOver && _notices.Running == null && _talks.WasHeard(talk);

    [Callable]
    public void Begin()
    {
        if (!_hasBegun)
        {
            _hasBegun = true;
            _audio.PlaySFXAtPosition(sound, Transform.Position);
            Open();
            Run(ComeOut());
        }
    }

    protected override void OnStart()
    {
        _passersBy = World.Find<FigurantPool>();
        if (_talks.WasHeard(talk) && Step.Progress is { isCompleted: false })
        {
            _hasBegun = true;
            Open();
            for (int i = 0; i < Count; i++)
            {
                Runner runner = Send(i);
                runner.Body.Transform.Position = runner.Way[^1];
                runner.Way.Clear();
            }
        }
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        _placesInReach.AreClosed = false;

        // Whoever leaves the yard has had his break.
        if (IsPlaying && _game.IsLoading)
        {
            _isOver = true;
            Step.Complete();
        }
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        for (int i = _out.Count - 1; i >= 0; i--)
        {
            Move(_out[i], i);
        }

        _placesInReach.AreClosed = IsPlaying;
        if (IsPlaying && _players.PlayerTransform is { } player)
        {
            _played += Time.FrameTime;
            Play(player);
            if (_played > Longest)
            {
                Step.Complete();
            }

            if (Step.Progress is not { isCompleted: false })
            {
                End();
            }
        }
        else if (_isOver && _doors.Count > 0 && !_game.IsLoading && _players.PlayerManager is { } guest && IsWalkingIn(guest))
        {
            Enter();
        }
    }

    private bool MayCatch => Time.Now - _caughtAt > BetweenCatches;

    private bool IsWalkingIn(PlayerManager player)
    {
        Vector3 way = player.Transform.Position - Transform.Position;
        return MathF.Abs(Vector3.Dot(way, Transform.Right)) < HalfEntrance && Vector3.Dot(way, Transform.Forward) < entranceDepth + Threshold
            && player.Input.move != Vector2.Zero && Vector3.Dot(player.Transform.Forward, Transform.Forward) < -Inwards;
    }

    /// <summary>An open door needs no key.</summary>
    private void Enter()
    {
        List<Teleport> ways = [];
        World.FindAll(ways);
        Vector3 entrance = Transform.PointToWorld(new Vector3(0f, 0f, entranceDepth));
        ways.MinBy(way => Vector3.DistanceSquared(way.Transform.Position, entrance))?.Interact(null);
    }

    /// <summary>Those near him run away, and whom he touches is caught.</summary>
    private void Play(Transform player)
    {
        _ranAt = Maths.Level(player.Position - _stood).Length() > Runs * Time.FrameTime ? Time.Now : _ranAt;
        _stood = player.Position;
        bool catches = _played > HeadStart && Time.Now - _ranAt < RanLately;
        if (catches && MayCatch && _passersBy?.NearestTo(player.Position, Touch) is { } passer && _caughtInPassing.Add(passer))
        {
            CountCatch(passer.Transform.Position);
        }

        float nearest = float.PositiveInfinity;
        Runner? next = null;
        foreach (Runner runner in _out)
        {
            float away = Maths.Level(runner.Body.Transform.Position - player.Position).Length();
            if (runner.IsCaught)
            {
                continue;
            }

            if (away < Touch && catches && MayCatch)
            {
                Catch(runner);
                continue;
            }

            if (away < Scares)
            {
                Flee(runner, player.Position);
            }

            away = Effort(runner, player);
            if (away < nearest)
            {
                (nearest, next) = (away, runner);
            }
        }

        // He stays with the one he is after.
        next = _next is { IsCaught: false } ? _next : next;
        if (next != _next)
        {
            _next = next;
            next?.RestsUntil = double.PositiveInfinity;
            if (next is { IsResting: true })
            {
                Rest(next, Teases);
            }
        }

        if (_next is { IsResting: true } teaser)
        {
            // Whoever is meant calls and waves: one knows him among all others.
            teaser.Body.Transform.Rotation = Maths.Look(Maths.Level(player.Position - teaser.Body.Transform.Position));
        }
    }

    /// <summary>How far he is for somebody who goes that way: who stands behind him costs a turn.</summary>
    private static float Effort(Runner runner, Transform player)
    {
        Vector3 way = Maths.Level(runner.Body.Transform.Position - player.Position);
        return way.Length() * (Vector3.Dot(Maths.Normalize(way), player.Forward) < InView ? BehindHim : 1f);
    }

    private void Catch(Runner runner)
    {
        (runner.IsCaught, _hasCaught) = (true, true);
        runner.Way.Clear();
        Rest(runner, "stand_cheer");
        CountCatch(runner.Body.Transform.Position);
    }

    /// <summary>He reaches out for him, and one sees over whose head it counts.</summary>
    private void CountCatch(Vector3 place)
    {
        _caughtAt = Time.Now;
        _audio.PlaySFXAtPosition(caught, place);
        SayInstead("caught");
        Step.Count();
        _feel.ShowText(Step.Progress?.GetProgressText(Host.Texts) ?? "", place + Vector3.UnitY * OverHead, s_counts, CountSize);
        if (Player?.Animator?.Playback is { } body)
        {
            Gesture(body, touches, TouchSeconds, BodyParts.RightArm);
        }
    }

    /// <summary>The bell rings again, and everybody goes in.</summary>
    private void End()
    {
        _isOver = true;
        _next = null;
        if (World.Find<HangingBell>() is { } hanging)
        {
            hanging.Pull();
            _audio.PlaySFXAtPosition(bell, hanging.Transform.Position);
        }

        SayInstead("over");
        for (int i = 0; i < _out.Count; i++)
        {
            GoIn(_out[i], i);
        }
    }

    private void Open()
    {
        Quaternion outwards = Transform.Rotation * Maths.Turn(180f);
        doors.ForEach(at => _doors.Add(World.Copy(Host.Assets.Get(door)!, Transform, Transform.PointToWorld(new Vector3(at, 0f, wallDepth)), outwards)));
        _doors.Add(World.Copy(Host.Assets.Get(entrance)!, Transform, Transform.PointToWorld(new Vector3(0f, 0f, entranceDepth)), outwards));
    }

    private IEnumerator ComeOut()
    {
        var pause = Wait.Seconds((float)BetweenTwo);
        for (int i = 0; i < Count && !_isOver; i++)
        {
            Send(i);
            yield return pause;
        }
    }
}
