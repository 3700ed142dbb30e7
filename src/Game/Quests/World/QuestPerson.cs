using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core.Audio;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Quests.Waypoint;
using Corvane.Game.Talk;
using Corvane.Game.Things;
using Corvane.Game.Things.Clothes;

namespace Corvane.Game.Quests.World;

/// <summary>Somebody who stands in the world for a quest. He leaves when nobody looks.</summary>
public partial class QuestPerson : QuestThing
{
    /// <summary>So far away, or so near behind the camera, nobody is missed.</summary>
    private const float OutOfSight = 45f, Behind = 6f, CallsWithin = 10f;

    /// <summary>So near to him it is what he has asked for.</summary>
    private const float SendsWithin = 8f;

    /// <summary>Whoever waits for something doesn't shout across the square.</summary>
    private const float AsksWithin = 3f;

    /// <summary>So often whoever waits says on one day what he wants.</summary>
    private static readonly string[] s_today = ["", "2", "3"];

    private const double SecondsBetweenQuestions = 0.25;

    /// <summary>So much farther than for a talk somebody still stands beside work.</summary>
    private const float BesideWork = 1.5f;

    /// <summary>As those who hold things in talks do.</summary>
    private const int HookOrder = 5;

    private const string Holds = "gesture_hold", HoldsWithBoth = "gesture_read", Arga = "arga", Beside = "beside";

    /// <summary>The body, where the interact key's volume lies on a part of its own.</summary>
    public PersonFigure? figure;
    public ClipPlayer? clips;
    public ClipTransition? rest;

    /// <summary>What is seen over him from the moment he has said what he wants until he has it.</summary>
    public SceneObject? order;

    /// <summary>What he works with.</summary>
    public string holds = "";

    /// <summary>Whether he stands where nobody else gets: behind a counter.</summary>
    public bool isOutOfReach;

    /// <summary>Whether his talk ends with his going away: then nobody sees him stand there afterwards.</summary>
    public bool goesInTalk;

    /// <summary>Whoever watches a fight has something to say so often, after his whistle if he has one. 0 for those who call once to whoever passes.</summary>
    public float secondsBetweenCalls;
    public string whistle = "";

    [Inject] private DialogueNotices _notices = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private QuestDirectionIndicatorService _waypoint = null!;
    [Inject] private SaidLately _said = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private AudioManager _audio = null!;

    private Dictionary<string, Transform>? _takesPart;
    private HeldThing? _tool;
    private WayPast? _wayPast;
    private bool _isAtWork, _maySay;
    private double _asksAt, _callsAt, _restsAt = double.PositiveInfinity;

    /// <summary>Whoever plays the one who offers something is asked by Arga.</summary>
    public string Who { get; private set; } = "";

    /// <summary>What the prompt calls him.</summary>
    internal string ShownName => NameOf(Who);

    public override bool MayLeave => base.MayLeave && (goesInTalk || !IsSeen);

    internal override float SignHeight => OverHeads;

    protected override IReadOnlyDictionary<string, Transform>? TakesPart => _takesPart;

    private bool IsSeen
    {
        get
        {
            if (Host.Cameras.Main is not { } camera)
            {
                return false;
            }

            // A talk may end with a picture of somebody else: after it the player sees who stands beside him.
            if (Player is { } player && Vector3.Distance(player.Transform.Position, Transform.Position) < Behind)
            {
                return true;
            }

            Vector3 way = Transform.Position - camera.View.Position;
            return way.Length() < OutOfSight && (way.Length() < Behind || Vector3.Dot(Vector3.Normalize(way), camera.View.Forward) > 0.2f);
        }
    }

    public override void Bind(QuestStep step)
    {
        base.Bind(step);
        Who = step.Quest is { status: QuestStatus.Available } && Host.Services.Resolve<IPlayerService>()?.IsPlayed(Spawn.person) == true ? Arga : Spawn.person;
        interactionType = InteractionType.DIALOGUE;
        HasCalled = false;
        _part = GetAbove<StepPart>(true);
        _isAtWork = _part != null;
        _takesPart = new Dictionary<string, Transform> { [Who] = Transform.Parent ?? Transform };
        if (figure != null && Host.Services.Resolve<Talks>()?.BodyOf(Who) is { Length: > 0 } body)
        {
            figure.Person = body;
            Host.Services.Resolve<SkinManager>()?.Dress(figure);
        }
    }

    protected override bool IsOpen() => Spawn is { IsPasserBy: false } && base.IsOpen();

    /// <summary>Whoever has just asked for something that is to be done right here says so again to whoever asks him, and shows where.</summary>
    /// <returns>Whether it is still to be done.</returns>
    internal bool SendOn()
    {
        if (Spawn is not { IsIdle: true } || Step.Quest is not { status: QuestStatus.Active } quest || _waypoint.ActiveStep != (quest.questId, Spawn.tiedToObjectiveId)
            || (_waypoint.ActiveGoal is { } goal ? Vector3.Distance(goal, Transform.Position) > SendsWithin : !IsCarrying))
        {
            return false;
        }

        Say();
        return true;
    }

    /// <summary>He says again what he has called out, unless he has got it; whoever has nothing to say here has a word all the same.</summary>
    internal override bool Reply() => !IsTalking && (IsAnsweredByPart || ((Step.Moment.Length > 0 || IsDone) && MaySay() && ((!(IsDone && (Spawn.wants.Length > 0 || Step.Moment.Length == 0)) && !IsOvertaken() && Say()) || _talks.Say(Beside, Who))));

    /// <summary>Does something once, and is himself again.</summary>
    internal void Show(ClipTransition? once)
    {
        if (once?.Clip is { } clip)
        {
            clips?.Play(once);
            _restsAt = Time.Now + clip.Length;
        }
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (goesInTalk && IsDone)
        {
            figure?.Object.SetActive(false);
            return;
        }

        if (Time.Now >= _restsAt && _walk.Length == 0)
        {
            _restsAt = double.PositiveInfinity;
            clips?.Play(rest);
        }

        ShiftWeight();
        if (order is { } sign && sign.ActiveSelf != HasOrdered)
        {
            sign.SetActive(!sign.ActiveSelf);
        }

        if (Player is not { } player)
        {
            return;
        }

        // Somebody who lies where he fell may close a corner, and whoever stands in it.
        _wayPast ??= (Transform.Parent ?? Transform).Object.Get<CharacterBody>() is { } body ? new WayPast(body) : null;
        _wayPast?.Watch(player);
        if (makesRoom && !_isAtWork)
        {
            MakeRoom(player.Transform.Position);
        }

        if (Step.Moment.Length == 0)
        {
            return;
        }

        float away = Vector3.Distance(player.Transform.Position, Transform.Position);
        if (secondsBetweenCalls > 0f)
        {
            Remark(away);
        }
        else if (away > OutOfSight)
        {
            HasCalled = false;
        }
        else if (!HasCalled && _notices.Running == null && !IsDone && !IsOvertaken() && MaySay() && away < (Spawn is { wants.Length: > 0, isOnTheWay: false } ? AsksWithin : CallsWithin) && World.Find<DayTransitionUI>() is not { IsShown: true } && !IsLostOnPlayer)
        {
            HasCalled = Step.Quest switch
            {
                { status: QuestStatus.Completed } => Step.SayFresh(Step.Moment) | true,
                { questType: QuestType.Daily } => SayToday(s_today.AsSpan(0, 1)),
                _ => SayToday(s_today),
            };
            if (HasCalled)
            {
                NotifyHeard();
            }
        }
    }

    /// <summary>Whether what he stands beside is done, and the step goes on elsewhere: nobody speaks of a ladder that has gone.</summary>
    private bool IsOvertaken()
    {
        if (Spawn.IsGoal || Step is not { Quest: { } quest, Progress: { type: ObjectiveType.CollectItems, isCompleted: false, current: > 0 } step } || quest.GetSpawnOf(step.objectiveId) is not { isOneOfMany: false } next)
        {
            return false;
        }

        foreach (AdditionalQuestSpawn goal in quest.additionalSpawns)
        {
            if (goal == next || (goal.tiedToObjectiveId == step.objectiveId && goal.IsGoal && IsBeside(goal)))
            {
                return goal != next && !IsBeside(next);
            }
        }

        return false;

        bool IsBeside(AdditionalQuestSpawn goal) => goal.near == Spawn.near && Vector3.Distance(goal.at, Spawn.at) < beside + BesideWork;
    }

    /// <summary>What somebody orders counts as heard: he waits until nobody else speaks.</summary>
    private bool IsLostOnPlayer => Spawn.wants.Length > 0 && World.Find<CallsUI>() is { IsBusy: true };

    /// <summary>Nobody smells a soup that has been spilt.</summary>
    private bool MaySay()
    {
        if (Spawn.needs.Length > 0 && Time.Now >= _asksAt)
        {
            _asksAt = Time.Now + SecondsBetweenQuestions;
            _maySay = _talks.Holds(Spawn.needs);
        }

        return _maySay || Spawn.needs.Length == 0;
    }

    /// <summary>What somebody wants he says as soon as he can, but not all day.</summary>
    /// <param name="times">By which each time is remembered.</param>
    /// <returns>Whether he has said it, or has said it often enough.</returns>
    private bool SayToday(ReadOnlySpan<string> times)
    {
        foreach (string time in times)
        {
            if (_said.IsFresh(Spawn.call, 1, time))
            {
                if (!Say())
                {
                    return false;
                }

                _said.Note(Spawn.call, time);
                return true;
            }
        }

        return true;
    }

    /// <summary>He lets the first blows speak for themselves.</summary>
    protected virtual void Remark(float away)
    {
        if (!_fights.IsCombatModeEnabled || away > OutOfSight)
        {
            _callsAt = Time.Now + secondsBetweenCalls * 0.5;
        }
        else if (Time.Now >= _callsAt)
        {
            _callsAt = Time.Now + secondsBetweenCalls;
            if (whistle.Length > 0)
            {
                _audio.PlaySFXAtPosition(whistle, Transform.Position, Transform);
            }

            // A long fight outlasts what he has to say.
            if (_talks.LinesOf(Step.Calls, Step.Moment).Index().FirstOrDefault(line => _said.IsNew(Spawn.call, $"{line.Index}")).Item is { } next)
            {
                _talks.Say(next);
            }
        }
    }

    protected override void OnEnable()
    {
        // Whoever sells something in his talk says so before it costs anything.
        objName = Spawn is { IsGoal: true, talk.Length: > 0 } && Step.Progress is { type: ObjectiveType.PurchaseItem, isCompleted: false } errand ? $"{NameOf(Who)}: {errand.description}" : NameOf(Who);
        base.OnEnable();
        clips?.Play(rest);
        if (holds.Length > 0 && clips != null && !_tool.IsAlive())
        {
            _tool = HeldThing.Give(clips, holds);
        }

        if (IsDone && Spawn is { talk.Length: 0, wants.Length: > 0 })
        {
            Receive(Spawn.wants);
        }
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        _wayPast?.Close();
        _waiter?.Stop();
    }

    protected override void Receive(string thing)
    {
        if (clips != null && HeldThing.Give(clips, thing) is { IsLow: false } held && Host.Animation.Clips.Find(held.NeedsBothHands ? HoldsWithBoth : Holds) is { } hold)
        {
            held.InBothHands = held.NeedsBothHands;
            clips.Layers[ClipPlayer.BearingLayer].Parts = held.NeedsBothHands ? BodyParts.Arms : BodyParts.RightArm;
            clips.Play(hold, layer: ClipPlayer.BearingLayer);
            clips.AddHook(held.BringHands, HookOrder);
        }
    }
}
