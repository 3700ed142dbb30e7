using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Quests.Climbing;

/// <summary>
/// A ladder under a lamp, and on it somebody who wants the bulb. The interact key shakes its foot, also in the middle of a fight, until
/// he comes down. Left alone he takes the bulb, and it is dark there for a while. Calls: when=shake for each time, out and down.
/// </summary>
public sealed class Ladder : StepPart
{
    private const float ClimbSpeed = 2.3f, HeardWithinMetres = 40f;

    /// <summary>It wobbles by so many degrees, and less from leg to leg, so quickly, until it has calmed down.</summary>
    private const float WobblesDegrees = 9f, AlongLegs = 0.6f, WobbleRate = 17f, CalmRate = 0.45f;
    private const float Push = 0.6f, Hurries = 3f;
    private const float StaysWithin = 15f;

    /// <summary>By each push he slips down so much of the way, and climbs up again after so many seconds in peace.</summary>
    private const float Slips = 0.2f;
    private const double Recovers = 8.0;
    private const int MostRemarks = 1;

    /// <summary>How far before the ladder he stands, and how near is near enough.</summary>
    private const float ArmsLength = 0.5f, AtArm = 0.35f;

    /// <summary>From its middle to its feet.</summary>
    private static readonly Vector3 s_half = new(0.3f, 0f, 0.85f);

    /// <summary>What shakes, and who stands on it: up there, and at its foot.</summary>
    [MustBeSet] public Transform? ladder;
    [MustBeSet] public ClipPlayer? man;
    public Vector3 top = new(0f, 3.2f, -0.46f);
    public Vector3 foot = new(0f, 0f, -1.3f);

    /// <summary>What he wants.</summary>
    [MustBeSet] public SceneObject? bulb;

    [AtLeast(1)] public int shakes = 3;

    /// <summary>The seconds in which he has unscrewed it, and after which another one hangs there.</summary>
    public float takesAfter = 8f;
    public float darkFor = 20f;

    /// <summary>After so many seconds the next one climbs up. With 0 nobody does.</summary>
    public float comesAgain;

    /// <summary>What he does up there, while it shakes, on his way, and when he stands below.</summary>
    public ClipTransition? works;
    public ClipTransition? clings;
    public ClipTransition? climbs;
    public ClipTransition? rests;

    /// <summary>What the player does at its foot.</summary>
    public ClipTransition? shakesIt;
    public string prompt = "SHAKE_LADDER";

    [Inject] private AudioManager _audio = null!;
    [Inject] private Sight _sight = null!;
    [Inject] private ICombatModeService _fights = null!;

    private float _height = 1f, _wobble, _works;
    private double _againAt = double.PositiveInfinity, _lightAt = double.PositiveInfinity, _daresAt;
    private int _shaken, _outs;
    private bool _comesDown, _wasAfraid;

    /// <summary>He folds it up as soon as nobody is near or looks.</summary>
    public override bool MayLeave => !IsPlayerWithin(StaysWithin) && !_sight.Sees(Transform.Position);

    /// <summary>Whether shaking it would help.</summary>
    public bool IsClimbed => !_comesDown;

    internal override bool IsOffered => IsClimbed && Step.IsOpen;

    internal override bool HasKey => IsClimbed;

    internal override bool ServesFighters => true;

    internal override bool OnKey()
    {
        if (Player is not { } player || _fights.IsCombatModeEnabled || Vector3.Distance(SideOf(player), player.Transform.Position) < AtArm)
        {
            Shake();
        }
        else
        {
            // Nobody shakes a ladder from two steps away.
            player.MoveToPosition(SideOf(player), Shake, Hurries);
        }

        return true;
    }

    /// <summary>Where he stands with his hands on the ladder, on the side from which he comes.</summary>
    private Vector3 SideOf(PlayerManager player)
    {
        Vector3 at = Transform.PointToLocal(player.Transform.Position), near = Vector3.Clamp(at, -s_half, s_half), away = Maths.Level(at - near);
        if (away.LengthSquared() < 0.01f)
        {
            // From between its legs he steps out to the side.
            away = Vector3.UnitX * (at.X < 0f ? -1f : 1f);
            near.X = away.X * s_half.X;
        }

        return Transform.PointToWorld(near + Maths.Normalize(away) * ArmsLength) with { Y = player.Transform.Position.Y };
    }

    private void Shake()
    {
        if (!IsClimbed)
        {
            return;
        }

        _wobble = 1f;
        _works = 0f;
        _audio.PlaySFXAtPosition("LadderShake", Transform.Position);
        if (Player is { Animator.Playback: { } body } player)
        {
            player.Transform.Rotation = Maths.Turn(Maths.Yaw(Maths.Level(Transform.Position - player.Transform.Position)));
            Gesture(body, shakesIt, Push);
        }

        if (++_shaken < shakes)
        {
            _daresAt = Time.Now + Recovers;
            Play(clings);
            SayInstead("shake");
            return;
        }

        (_comesDown, _shaken) = (true, 0);
        _againAt = comesAgain > 0f ? Time.Now + comesAgain : double.PositiveInfinity;
        Say("down");
        Play(climbs);
        if (!bulb!.ActiveSelf)
        {
            // What he has in his hand goes back first.
            _lightAt = double.PositiveInfinity;
            Light(true);
        }
    }

    protected override void OnStart()
    {
        Thing.Offer(prompt);
        Play(works);
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (Time.FrameTime <= 0f)
        {
            return;
        }

        bool isShaken = _wobble > 0f;
        _wobble = Maths.MoveToward(_wobble, 0f, Time.FrameTime * CalmRate);
        if (isShaken && _wobble <= 0f && IsClimbed && _height >= 1f)
        {
            Play(works);
        }

        float sway = WobblesDegrees * _wobble * MathF.Sin((float)(Time.Now % 1000.0) * WobbleRate);
        ladder!.LocalRotation = Maths.Turn(0f, AlongLegs * sway, sway);
        Climb();
        if (Time.Now >= _againAt)
        {
            _againAt = double.PositiveInfinity;
            _comesDown = false;
            Play(climbs);
        }

        if (Time.Now >= _lightAt)
        {
            _lightAt = double.PositiveInfinity;
            Light(true);
        }

        Unscrew();
    }

    private protected override void OnInterrupted()
    {
        (_comesDown, _wasAfraid, _shaken, _height, _works) = (false, false, 0, 1f, 0f);
        Play(works);
    }

    private void Climb()
    {
        bool isAfraid = _shaken > 0 && Time.Now < _daresAt;
        float goal = _comesDown ? 0f : isAfraid ? 1f - _shaken * Slips : 1f;
        if (_height != goal)
        {
            if (!_comesDown && !isAfraid && _wasAfraid)
            {
                Play(climbs);
            }

            _height = Maths.MoveToward(_height, goal, ClimbSpeed * Time.FrameTime / MathF.Max(0.1f, top.Y - foot.Y));
            if (_height == goal && !isAfraid)
            {
                Play(_comesDown ? rests : works);
                if (_comesDown && Step.Spawn.IsGoal)
                {
                    Finish();
                }
            }
        }

        _wasAfraid = isAfraid;
        man!.Transform.LocalPosition = Vector3.Lerp(foot, top, _height);
    }

    private void Unscrew()
    {
        if (_comesDown || _height < 1f || !bulb!.ActiveSelf || !Step.IsOpen || !IsPlayerWithin(HeardWithinMetres))
        {
            return;
        }

        _works += Time.FrameTime;
        if (_works >= takesAfter)
        {
            _works = 0f;
            _lightAt = Time.Now + darkFor;
            Light(false);
            if (_outs++ < MostRemarks)
            {
                Say("out");
            }
        }
    }

    private void Light(bool burns)
    {
        bulb!.SetActive(burns);
        _audio.PlaySFXAtPosition(burns ? "LampOn" : "LampOut", bulb.Transform.Position);
    }

    private void Play(ClipTransition? what)
    {
        if (what is { Clip: not null })
        {
            man!.Play(what);
        }
    }
}
