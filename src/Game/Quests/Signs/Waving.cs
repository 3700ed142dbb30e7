using System.Collections;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Quests.Walking;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Quests.Signs;

/// <summary>
/// The player waves, and somebody who walks with him does the same, half a beat late; whoever stands near waves back. After some
/// times the other one is the first. Calls: when=late, both and first.
/// </summary>
public sealed class Waving : StepPart
{
    private const float HalfABeat = 0.4f, Lasts = 1.5f, GreetsWithin = 14f;
    private const double Between = 1.7, FirstAfter = 7.0;

    /// <summary>After so many times he has learnt it with one hand, and with both.</summary>
    private const int Late = 1, Both = 3;

    /// <summary>Who learns it.</summary>
    public string who = "";
    public ClipTransition? wave;
    public ClipTransition? bothHands;
    public string prompt = "WAVE";

    private readonly List<QuestPerson> _people = [];
    private readonly List<ProtectNpcObjectiveAgent> _walkers = [];
    private double _nextAt, _firstAt = double.PositiveInfinity;

    /// <summary>How often he has waved.</summary>
    public int Times { get; private set; }

    internal override bool HasKey => Step.IsOpen;

    internal override bool OnKey()
    {
        if (Time.Now < _nextAt || Player?.Animator?.Playback is not { } body)
        {
            return false;
        }

        _nextAt = Time.Now + Between;
        Times++;
        Gesture(body, wave, Lasts);
        Run(Answer());
        return true;
    }

    protected override void OnStart() => Thing.Offer(prompt);

    protected override void OnFrame()
    {
        base.OnFrame();
        if (Time.Now >= _firstAt)
        {
            _firstAt = double.PositiveInfinity;
            Learn(wave);
            Say("first");
        }
    }

    private IEnumerator Answer()
    {
        yield return Wait.Seconds(HalfABeat);
        Learn(Times == Both ? bothHands : wave);
        Greet();
        if (Times == Late)
        {
            Say("late");
        }
        else if (Times == Both)
        {
            Say("both");
            _firstAt = Time.Now + FirstAfter;
        }
    }

    private void Learn(ClipTransition? how)
    {
        _walkers.Clear();
        World.FindAll(_walkers);
        if (_walkers.Find(walker => walker.NpcId == who)?.Object.Get<ClipPlayer>() is { } body)
        {
            Gesture(body, how, Lasts);
        }
    }

    private void Greet()
    {
        _people.Clear();
        World.FindAll(_people);
        foreach (QuestPerson person in _people)
        {
            if (person is { IsTalking: false, clips: { } body } && Player is { } player && Maths.Level(person.Transform.Position - player.Transform.Position).Length() < GreetsWithin)
            {
                Gesture(body, wave, Lasts);
            }
        }
    }
}
