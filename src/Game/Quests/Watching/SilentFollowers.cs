using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;
using Corvane.Game.Things;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Quests.Watching;

/// <summary>
/// Somebody behind the player, on the way he has gone; or two, who carry something long. One hears their steps. They come on only while
/// he doesn't look; when he does, they stand there and have always stood there. Their calls: when=1, 2 and so on for each look
/// back, and when=near.
/// </summary>
public sealed class SilentFollowers : StepPart
{
    /// <summary>Metres of his way that lie between him and the first, and between both.</summary>
    private const int Behind = 11, Between = 3, LongestTrail = 40;

    /// <summary>How long a look has to last, how far it reaches, and how near is too near.</summary>
    private const float LookLasts = 0.5f, LookReaches = 26f, TooNear = 4.5f, LeastGap = 8f;

    private const float SecondsBetweenSteps = 0.52f, Shoulder = 1.43f, OnShoulder = 0.17f;

    /// <summary>So near the lens, or the player himself, what they carry lies across the picture or goes through him. What has made way comes back only farther off.</summary>
    private const float AtLens = 1.7f, AtPlayer = 0.6f, Farther = 0.4f;

    /// <summary>The first and the second man, and what they carry: as long as the way between them, its middle at its own.</summary>
    [MustBeSet] public ClipPlayer? first;
    public ClipPlayer? second;
    public Transform? load;

    /// <summary>Whether they are also there by day.</summary>
    public bool isAnyTime;

    /// <summary>How they stand, another way for each look.</summary>
    public List<ClipTransition> stands = [];

    public string steps = "StepBehind";

    /// <summary>What each of them has in his hand.</summary>
    public string holds = "";

    [Inject] private IPlayerService _players = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private DialogueNotices _notices = null!;
    [Inject] private Sight _sight = null!;
    [Inject] private AudioManager _audio = null!;

    private readonly List<Vector3> _trail = [];
    private float _looked;
    private double _stepAt;
    private bool _isNoticed, _wasNear, _makesWay;

    /// <summary>How often he has looked back at them.</summary>
    public int Looks { get; private set; }

    /// <summary>Whether they are there; one may not see them.</summary>
    public bool AreThere => first!.Object.IsActive;

    public override bool IsUnderWay => Step.IsOpen;

    public Vector3 Place => first!.Transform.Position;

    public override bool MayLeave => !AreSeen;

    private bool AreSeen => AreThere && (_sight.Sees(first!.Transform.Position) || (second != null && _sight.Sees(second.Transform.Position)));

    protected override void OnStart()
    {
        if (load != null && second != null)
        {
            first!.AddHook(goals => Shoulders(goals, first), 60);
            second.AddHook(goals => Shoulders(goals, second), 60);
        }

        if (holds.Length > 0)
        {
            HeldThing.Give(first!, holds);
            _ = second == null ? null : HeldThing.Give(second, holds);
        }

        Show(false);
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (_players.PlayerTransform is not { } player || _notices.Running != null || Time.FrameTime <= 0f)
        {
            return;
        }

        if (!isAnyTime && _time.CurrentTimeOfDay is not (TimeOfDay.Evening or TimeOfDay.Night))
        {
            Show(AreSeen);
            return;
        }

        bool isWalking = Follow(player.Position);
        MakeWay(player.Position);
        if (AreSeen)
        {
            BeLookedAt(player.Position);
            return;
        }

        (_looked, _isNoticed) = (0f, false);
        if (AreThere && Vector3.Distance(player.Position, Place) < LeastGap * 0.75f)
        {
            // Whoever turns round and goes on doesn't walk through them.
            Show(false);
        }

        if (isWalking && _trail.Count > Behind + Between)
        {
            ComeOn(player.Position);
        }
    }

    /// <summary>Remembers his way, metre by metre.</summary>
    private bool Follow(Vector3 place)
    {
        if (_trail.Count > 0 && Vector3.Distance(place, _trail[^1]) < 1f)
        {
            return false;
        }

        if (_trail.Count > 0 && Vector3.Distance(place, _trail[^1]) > 5f)
        {
            _trail.Clear();
        }

        _trail.Add(place);
        if (_trail.Count > LongestTrail)
        {
            _trail.RemoveAt(0);
        }

        return true;
    }

    private void ComeOn(Vector3 player)
    {
        Vector3 ahead = _trail[^Behind], rear = _trail[^(Behind + Between)];
        if (Vector3.Distance(ahead, player) < LeastGap || _sight.Sees(ahead) || _sight.Sees(rear))
        {
            return;
        }

        first!.Transform.Place(ahead, Maths.Look(Maths.Level(player - ahead)));
        second?.Transform.Place(rear, Maths.Look(Maths.Level(ahead - rear)));
        Vector3 way = ahead - rear, aside = Vector3.Cross(Vector3.UnitY, Maths.Normalize(way)) * OnShoulder;
        load?.Place((ahead + rear) * 0.5f + Vector3.UnitY * Shoulder + aside, Maths.Look(way));
        Show(true);
        if (Time.Now >= _stepAt)
        {
            _stepAt = Time.Now + SecondsBetweenSteps;
            _audio.PlaySFXAtPosition(steps, ahead);
        }
    }

    private void BeLookedAt(Vector3 player)
    {
        float away = Vector3.Distance(player, first!.Transform.Position);
        _looked += away < LookReaches ? Time.FrameTime : 0f;
        if (_looked > LookLasts && !_isNoticed)
        {
            _isNoticed = true;
            Say($"{++Looks}");
        }

        if (away < TooNear && !_wasNear)
        {
            _wasNear = true;
            Say("near");
        }
    }

    /// <summary>Those who carry something go with it, and it with them: no half of it hangs in the air.</summary>
    private void MakeWay(Vector3 player)
    {
        if (load == null || second == null || !AreThere || Host.Cameras.Main is not { View.Position: var eye })
        {
            return;
        }

        float more = _makesWay ? Farther : 0f;
        Vector3 from = first!.Transform.Position, to = second.Transform.Position;
        _makesWay = Beside(eye, from, to) < AtLens + more || Beside(player, from, to) < AtPlayer + more;
        load.Object.SetActive(!_makesWay);
        foreach (ClipPlayer man in (ReadOnlySpan<ClipPlayer>)[first, second])
        {
            if (man.Get<PersonFigure>() is { } figure)
            {
                (figure.StaysWhole, figure.IsInTheWay) = (!_makesWay, _makesWay);
            }
        }

        static float Beside(Vector3 place, Vector3 from, Vector3 to)
        {
            Vector3 way = Maths.Level(to - from), off = Maths.Level(place - from);
            return Vector3.Distance(off, way * Maths.Clamp01(Vector3.Dot(off, way) / MathF.Max(way.LengthSquared(), 0.01f)));
        }
    }

    private void Show(bool areThere)
    {
        first!.Object.SetActive(areThere);
        second?.Object.SetActive(areThere);
        load?.Object.SetActive(areThere && !_makesWay);
        if (areThere && stands.Count > 0)
        {
            first.Play(stands[Looks % stands.Count]);
            second?.Play(stands[(Looks + 1) % stands.Count]);
        }
    }

    /// <summary>The right hand lies on what they carry.</summary>
    private static void Shoulders(BodyGoals goals, ClipPlayer man)
    {
        goals.RightHand.Place = goals.RightHand.Start + man.Transform.Forward * 0.26f + man.Transform.Right * 0.04f + Vector3.UnitY * 0.06f;
        goals.RightHand.PlaceWeight = 1f;
    }
}
