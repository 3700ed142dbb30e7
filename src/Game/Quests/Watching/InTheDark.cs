using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core.Audio;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Quests.Watching;

/// <summary>
/// A way through the dark on which somebody says a moment before what lies there. Over some of it one jumps, for some of it one waits,
/// and one can always go round it. Calls: the name of each, NAME_trod and trod for whoever didn't listen.
/// </summary>
public sealed class InTheDark : StepPart
{
    private const float AheadMetres = 5.5f, TouchesWithinMetres = 0.85f, StepsBackMetres = 0.9f, LostFromMetres = 9f;

    /// <summary>Farther than this nobody walks in one frame: he was brought elsewhere.</summary>
    private const float LeapMetres = 8f, GroundSearch = 1.5f;
    private const float StillSpeed = 0.3f, StillForSeconds = 0.35f, WalkingSpeed = 0.8f;

    /// <summary>Metres to the first thing, and from one to the next.</summary>
    public float first = 24f;
    public float apart = 38f;

    /// <summary>What lies there, one after the other.</summary>
    public List<Obstacle> things = [];

    [Inject] private AudioManager _audio = null!;
    [Inject] private DialogueNotices _notices = null!;

    private Vector3 _was;
    private float _metres, _stands;
    private int _next;
    private bool _isThere;

    /// <summary>Where something lies just now, and whether one waits for it.</summary>
    public (Vector3 Place, bool Waits)? Before => _isThere ? (Now.thing!.Transform.Position, Now.waits) : null;

    private Obstacle Now => things[_next];

    protected override void OnStart()
    {
        Step.BelongToTown(Object);
        things.ForEach(static one => one.thing!.SetActive(false));
        _was = Player?.Transform.Position ?? default;
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (Player is not { } player || Time.FrameTime <= 0f || _next >= things.Count || !Step.IsOpen || _notices.Running != null)
        {
            return;
        }

        Vector3 place = player.Transform.Position, way = Maths.Level(place - _was);
        _was = place;
        if (player.IsRiding)
        {
            // His headlight shows him the way, and no blow to a shin turns him round in the saddle.
            Now.thing!.SetActive(false);
            _isThere = false;
            return;
        }

        if (_isThere)
        {
            Pass(place, player.Speed, player.Grounded);
            return;
        }

        _metres += way.Length() < LeapMetres ? way.Length() : 0f;
        if (_metres >= (_next == 0 ? first : apart) && player.Speed > WalkingSpeed && way != Vector3.Zero)
        {
            PutBefore(place, Vector3.Normalize(way));
        }
    }

    /// <summary>Whatever lies there lies just where he goes.</summary>
    private void PutBefore(Vector3 place, Vector3 way)
    {
        Vector3 wanted = place + way * AheadMetres;
        if (!Host.Navigation.Nearest(wanted, GroundSearch, out Vector3 ground) || Maths.Level(ground - wanted).Length() > StillSpeed)
        {
            return;
        }

        (_isThere, _metres, _stands) = (true, 0f, 0f);
        Now.thing!.Transform.Place(ground, Maths.Look(way));
        Now.thing.SetActive(true);
        Say(Now.name);
    }

    private void Pass(Vector3 place, float speed, bool isOnGround)
    {
        float away = Maths.Level(Now.thing!.Transform.Position - place).Length();
        _stands = speed < StillSpeed ? _stands + Time.FrameTime : 0f;
        if (Now.waits && _stands >= StillForSeconds)
        {
            // It has gone its way.
            _audio.PlaySFXAtPosition(Now.sound, Now.thing.Transform.Position);
            Now.thing.SetActive(false);
            GoOn();
        }
        else if (away < TouchesWithinMetres && (isOnGround || Now.waits))
        {
            _audio.PlaySFXAtPosition("Hurt", place);
            _audio.PlaySFXAtPosition(Now.sound, place);
            Say(Now.name + "_trod");
            SayEachOnce("trod");
            Player!.MoveToPosition(place + Maths.Normalize(Maths.Level(place - Now.thing.Transform.Position)) * StepsBackMetres, null);
            Now.thing.SetActive(false);
            GoOn();
        }
        else if (away > LostFromMetres)
        {
            Now.thing.SetActive(false);
            GoOn();
        }
    }

    private void GoOn()
    {
        _isThere = false;
        _next++;
    }
}

/// <summary>Something that lies in the way at night.</summary>
public sealed class Obstacle
{
    /// <summary>As he who smells it says it.</summary>
    public string name = "";
    public SceneObject? thing;

    /// <summary>Whether one stops until it has gone; over anything else one jumps.</summary>
    public bool waits;
    public string sound = "Block";
}
