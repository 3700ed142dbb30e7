using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Core.Audio;
using Corvane.Game.Interaction;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;
using Corvane.Game.Talk;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Quests.Watching;

/// <summary>
/// Somebody who is busy, stops, and looks up. Whoever moves then, or runs at any time, is seen and goes two steps back. One gets
/// past him like that; or, where he says how long one has to keep still, the step is done once that has been kept. Calls:
/// when=rules, look, free, heard, seen, seen_again and there.
/// </summary>
public sealed class Lookout : StepPart
{
    private const float RulesFor = 2.5f, StepsBack = 1.6f, GoesBackFor = 2f, BetweenNoises = 0.7f, Moves = 0.15f;

    /// <summary>Whoever comes running is told so much farther off: he has to have slowed down before he can be heard.</summary>
    private const float ToldAt = 1.45f;

    /// <summary>Whoever comes into sight has so many seconds to slow down.</summary>
    private const float SlowsDown = 1f;

    /// <summary>Whoever has to get past him reads that he looks, lets go of the key and comes to a stand: for that he has so many seconds.</summary>
    private const float Reads = 1.6f;

    /// <summary>So near a shop is his own, which he has left for what he does here.</summary>
    private const float OwnCounter = 6f;
    private const double BetweenSearches = 0.5;

    /// <summary>So many degrees a second somebody turns to whom she looks for, and back to her work.</summary>
    private const float TurnsDegrees = 420f;

    /// <summary>How he is shown to whoever has to get past him.</summary>
    private const float FaceHeight = 1.25f, ShownFrom = 1.9f, ShownLens = 44f;

    /// <summary>Whoever walks as slowly as this makes no noise.</summary>
    private const float Quiet = 2.2f;

    /// <summary>How far he sees.</summary>
    public float sees = 14f;

    /// <summary>The seconds in which he is busy, those in which one can still stand still, and those for which he looks.</summary>
    public float shortestWork = 3f;
    public float longestWork = 5f;
    public float warning = 0.4f;
    public float looksFor = 1.5f;

    /// <summary>The seconds for which one has to keep still, one look after the other. Without any one only has to get past him.</summary>
    public List<float> stills = [];

    /// <summary>After so many times he works for twice as long, and a look counts however one has moved.</summary>
    public int patience = 3;

    public ClipTransition? work;
    public ClipTransition? look;

    /// <summary>Who works round whoever keeps still goes once round him, so many metres away. 0 for all others.</summary>
    public float goesRound;

    /// <summary>What is heard while he works, and when he stops.</summary>
    public string noise = "";
    public string stops = "";

    [Inject] private AudioManager _audio = null!;
    [Inject] private DialogueNotices _notices = null!;
    [Inject] private PlacesInReach _placesInReach = null!;

    private readonly List<Vector3> _way = [];
    private readonly List<ShopCounter> _counters = [];
    private PoseAnchor? _counter;
    private double _seeksAt;
    private CallsUI? _calls;
    private Routine? _watch;
    private float? _works;
    private int _kept, _seen;
    private bool _isKnown, _closesKey;

    /// <summary>For how long the player has been in sight.</summary>
    private float _inSight;

    /// <summary>Whether he has stopped working: then nothing may be pressed.</summary>
    public bool IsLooking { get; private set; }

    /// <summary>Whether he is near enough to notice the player at all.</summary>
    public bool IsNear => _watch is { IsRunning: true } && IsPlayerWithin(sees);

    internal override bool IsOffered => stills.Count == 0 ? Step.Spawn.talk.Length > 0 : _kept >= stills.Count;

    public override bool IsUnderWay => Step.IsOpen;

    public override bool IsInHand => stills.Count > 0 && IsNear;

    /// <summary>Whoever only passes on another errand isn't held up.</summary>
    private bool IsMeant => stills.Count > 0 || Step.IsFollowed;

    private bool IsPatient => _seen >= patience;

    /// <summary>Whoever has to get past him still reads what to do: nothing else holds until then.</summary>
    private bool IsBeingTold => stills.Count == 0 && _calls is { IsBeingRead: true } && Step.IsOpen;

    protected override void OnFrame()
    {
        base.OnFrame();
        LeaveCounter(stills.Count == 0 && Step.IsOpen);
        Turn();
        _inSight = IsPlayerWithin(sees) ? _inSight + Time.FrameTime : 0f;
        if (_watch is not { IsRunning: true } && Step.IsOpen && _kept < Math.Max(1, stills.Count) && IsPlayerWithin(stills.Count > 0 ? sees : sees * ToldAt) && IsMeant)
        {
            _watch = Run(Watch());
        }

        if (Player is { } player && (_way.Count == 0 || Vector3.Distance(_way[^1], player.Transform.Position) > StepsBack))
        {
            // The last place but one is two steps behind him, wherever he came from.
            if (_way.Count == 2)
            {
                _way.RemoveAt(0);
            }

            _way.Add(player.Transform.Position);
        }
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        LeaveCounter(false);
        Teach("");
        OpenKey();
        (_watch, IsLooking) = (null, false);
    }

    private void OpenKey()
    {
        _placesInReach.AreClosed &= !_closesKey;
        _closesKey = false;
    }

    private protected override void OnInterrupted() => (_kept, _seen) = (0, 0);

    private protected override void OnEnded()
    {
        IsLooking = false;
        Teach("");
        if (stills.Count == 0)
        {
            Say("there");
        }
    }

    private IEnumerator Watch()
    {
        _calls = World.Find<CallsUI>();
        Say("rules");
        Teach("quiet");
        yield return stills.Count > 0 || _isKnown || Player is not { } player ? Wait.Seconds(RulesFor) : Run(ShowWho(player));
        while (Step.IsOpen && IsPlayerWithin(sees * 1.5f) && IsMeant)
        {
            // Nobody warns whoever sits in a talk.
            yield return Wait.Until(() => _notices.Running == null);
            Show(work);
            float busy = Host.Chance.Between(shortestWork, longestWork) * (IsPatient ? 2f : 1f), noiseIn = 0f;
            bool isHeard = false;
            for (float time = 0f; (time < busy || IsBeingTold) && !isHeard; time += Time.FrameTime, noiseIn -= Time.FrameTime)
            {
                if (noiseIn <= 0f && noise.Length > 0)
                {
                    noiseIn = BetweenNoises;
                    _audio.PlaySFXAtPosition(noise, Transform.Position, Transform);
                }

                isHeard = stills.Count == 0 && _inSight > SlowsDown && Player is { Speed: > Quiet, IsMovingToPosition: false };
                yield return null;
            }

            Show(look);
            IsLooking = true;
            Teach(isHeard ? "heard" : "still");
            if (stops.Length > 0)
            {
                _audio.PlaySFXAtPosition(stops, Transform.Position, Transform);
            }

            if (!isHeard && _notices.Running == null)
            {
                Say("look");
                yield return Wait.Seconds(stills.Count > 0 ? warning : MathF.Max(warning, Reads));
            }

            bool isSeen = isHeard;
            float looks = stills.Count > 0 ? stills[_kept] : looksFor;
            Vector3? start = goesRound > 0f && Player is { } still ? Maths.Level(Transform.Position - still.Transform.Position) : null;
            ClipPlayer? feet = start == null ? null : GetBelow<QuestPerson>(true)?.clips;
            if (feet != null)
            {
                feet.Play(Host.Animation.ClipOf("walk"), 0.2f);
                Gesture(feet, look, looks);
            }

            for (float time = 0f; (time < looks || IsBeingTold) && !isSeen && Step.IsOpen; time += Time.FrameTime)
            {
                if (start is { } from)
                {
                    GoRound(from, time / looks);
                }

                isSeen = (stills.Count == 0 ? _inSight > SlowsDown : IsPlayerWithin(sees)) && Player is { Speed: > Moves };
                yield return null;
            }

            feet?.Play(work);
            IsLooking = false;
            if (isSeen)
            {
                _seen++;
                Teach(isHeard ? "heard" : "seen");
                SendBack(isHeard);
                if (stills.Count == 0)
                {
                    // His feet don't do what he presses, and nobody offers himself: he reads why until they do again.
                    _placesInReach.AreClosed = _closesKey = true;
                    yield return Wait.Seconds(GoesBackFor);
                    yield return Wait.Until(() => Player is not { IsMovingToPosition: true });
                    OpenKey();
                }
            }

            Teach("quiet");

            if (stills.Count > 0 && (!isSeen || IsPatient) && ++_kept >= stills.Count)
            {
                Say("there");
                Finish();
                yield break;
            }

            if (!isSeen && Step.IsOpen && _notices.Running == null)
            {
                Say("free");
            }
        }

        Teach("");
    }

    /// <summary>Whoever has to get past somebody sees whether she faces him or her work.</summary>
    private void Turn()
    {
        if (stills.Count == 0 && _watch is { IsRunning: true } && _notices.Running == null && Player is { } player)
        {
            _works ??= Transform.Yaw;
            float yaw = IsLooking ? Maths.Yaw(Maths.Level(player.Transform.Position - Transform.Position)) : _works.Value;
            Transform.Yaw = Maths.MoveTowardAngle(Transform.Yaw, yaw, TurnsDegrees * Time.FrameTime);
        }
    }

    /// <param name="from">Where he stood, as the player sees it.</param>
    /// <param name="share">How much of the way round is behind him.</param>
    private void GoRound(Vector3 from, float share)
    {
        const float Comes = 0.2f;
        Vector3 aside = Vector3.Transform(Maths.Normalize(from), Maths.Turn(360f * share)) * float.Lerp(from.Length(), goesRound, Maths.Clamp01(share / Comes));
        if (Player is { } player && Host.Navigation.Nearest(player.Transform.Position + aside, 0.5f, out Vector3 ground) && Maths.Level(ground - Transform.Position) is var way && way.Length() > 0.001f)
        {
            Transform.Place(ground, Maths.Look(way));
        }
    }

    /// <summary>Nobody hides from somebody whom he hasn't seen yet.</summary>
    private IEnumerator ShowWho(PlayerManager player)
    {
        _isKnown = true;
        Show(work);
        Vector3 face = Transform.Position + Vector3.UnitY * FaceHeight, way = Maths.Normalize(Maths.Level(player.Transform.Position - Transform.Position));
        HoldPlayer(player);
        LookFrom(face + (way + Transform.Forward) * ShownFrom + Vector3.UnitY * 0.3f, face, ShownLens);
        yield return Wait.Seconds(RulesFor);
        LookAway();
        FreePlayer();
        _inSight = 0f;
    }

    /// <summary>Whoever has to get past him is shown how one makes no noise, and when one may not move: a tree may hide who looks.</summary>
    private void Teach(string lesson)
    {
        if (stills.Count == 0)
        {
            World.Find<LessonsUI>()?.Insist(lesson);
        }
    }

    /// <summary>Whoever hides from somebody at her shop buys nothing there meanwhile, and takes nobody behind the counter for her.</summary>
    private void LeaveCounter(bool isLeft)
    {
        if (_counter.IsAlive() == isLeft)
        {
            return;
        }

        if (!isLeft)
        {
            _counter!.IsLeft = false;
            _counter = null;
            return;
        }

        if (Time.Now < _seeksAt)
        {
            return;
        }

        _seeksAt = Time.Now + BetweenSearches;
        float least = OwnCounter;
        _counters.Clear();
        World.FindAll(_counters);
        foreach (ShopCounter counter in _counters)
        {
            float away = Vector3.Distance(counter.Transform.Position, Transform.Position);
            if (counter.keeperPlace != null && away < least)
            {
                (_counter, least) = (counter.keeperPlace, away);
            }
        }

        _counter?.IsLeft = true;
    }

    private void SendBack(bool isHeard)
    {
        if (stills.Count == 0)
        {
            // What he was to do before is no help now.
            _calls?.FallSilent();
        }

        // Whoever isn't told that it was his steps waits for a better moment, and is heard again.
        if (!(isHeard && Say("heard")) && (_seen == 1 || !Say("seen_again")))
        {
            Say("seen");
        }

        if (stills.Count == 0 && _way.Count > 0)
        {
            Player?.MoveToPosition(_way[0], null);
        }
    }

    private void Show(ClipTransition? what)
    {
        if (what is { Clip: not null } && GetBelow<QuestPerson>(true) is { clips: { } body })
        {
            body.Play(what);
        }
    }
}
