using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Cameras;
using Corvane.Engine.Physics;
using Corvane.Game.Player;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;

namespace Corvane.Game.Quests.World;

/// <summary>
/// Something that plays a part in a quest's step, beyond a talk or one press of the key. It is told when its step begins, is set
/// back by a defeat, goes on after a break, and ends. Beside somebody or something that the interact key serves
/// (<see cref="QuestThing"/>) it has the key as long as it wants it, and lets the talk there begin afterwards.
/// </summary>
public abstract class StepPart : Component, IQuestThing
{
    private static readonly string[] s_numbers = ["none", "one", "two", "three", "four", "five", "six", "seven", "eight", "nine"];

    /// <summary>The block with what is called out meanwhile, where the quest names none with "call".</summary>
    public string remarks = "";

    [Inject] private QuestManager _quests = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private IPlayerService _players = null!;

    /// <summary>Before the player's own view, behind that of a talk.</summary>
    private const int ViewPriority = 60;

    private readonly Dictionary<string, int> _said = [];
    private QuestStep? _step;
    private QuestThing? _thing;
    private VirtualCamera? _view;
    private PlayerManager? _held;
    /// <summary>Whose arms are in the middle of something.</summary>
    private readonly Dictionary<ClipPlayer, Routine> _gestures = [];
    private bool _isRestored, _hasBegun;

    public virtual bool MayLeave => true;

    public virtual bool IsInHand => false;

    /// <summary>Whether he is bent over it and sees nothing else: then the key is for nothing else either.</summary>
    internal virtual bool HasHisEyes => false;

    public virtual bool IsUnderWay => false;

    public virtual bool IsRelievedByNext => false;

    public virtual bool RidesAlong => false;

    public virtual bool HasHisHands => false;

    public virtual Transform? Target => null;

    public virtual string Task => "";

    /// <summary>Whether the player works all over the picture, so that the prompt keeps to its rim.</summary>
    internal virtual bool NeedsPicture => false;

    /// <summary>Whether the key does something to what the kite hangs over meanwhile. Whoever pushes a trolley lets go of the trolley.</summary>
    internal virtual bool IsForTarget => true;

    /// <summary>Whether the key is offered here now.</summary>
    internal virtual bool IsOffered => true;

    /// <summary>Whether what the player wants to do here is done now, whoever else stands beside it.</summary>
    internal virtual bool IsAwaited => false;

    /// <summary>Whether the key is there for it in the middle of a fight.</summary>
    internal virtual bool ServesFighters => false;

    /// <summary>Whether the key is its own now. Otherwise it does what it does without it.</summary>
    internal virtual bool HasKey => false;

    /// <summary>Whether whoever does it only stands there just now, and may do so as he likes.</summary>
    internal virtual bool OnlyStands => false;

    /// <summary>Whether its sign only tells what to wait for: then no key stands on it.</summary>
    internal virtual bool IsToBeWatched => false;

    /// <summary>Where its sign hangs, if that isn't over the place where one stands for it.</summary>
    internal virtual Vector3? SignPlace => null;

    private protected QuestStep Step => _step ??= new QuestStep(Host);

    /// <summary>Whom or what the key serves beside it.</summary>
    private protected QuestThing Thing => _thing ??= GetBelow<QuestThing>(true)!;

    /// <summary>Who plays it with the player.</summary>
    private protected QuestPerson Person => (QuestPerson)Thing;

    private protected PlayerManager? Player => _players.PlayerManager;

    private protected string Calls => Step.Calls.Length > 0 ? Step.Calls : remarks;

    public virtual void Bind(QuestStep step) => (_step, _isRestored, _hasBegun) = (step, false, false);

    /// <summary>The key has been pressed.</summary>
    /// <returns>Whether it did anything.</returns>
    internal virtual bool OnKey() => false;

    /// <summary>Somebody speaks to whoever plays it, though there is nothing to be done.</summary>
    /// <returns>Whether he has answered.</returns>
    internal virtual bool OnSpokenTo() => false;

    /// <summary>Its turn has come, for the first time or again.</summary>
    private protected virtual void OnBegun() { }

    /// <summary>So much of it was done already before the game was left, or the player went away. Its turn comes after that.</summary>
    private protected virtual void OnRestored(int done) { }

    /// <summary>The player has lost, and the step begins again.</summary>
    private protected virtual void OnInterrupted() { }

    private protected virtual void OnEnded() { }

    private protected bool Say(string moment) => _talks.Say(Calls, moment);

    /// <summary>The same for a short exchange: every line of the moment, one after the other.</summary>
    private protected bool SayAll(string moment)
    {
        bool isAny = false;
        foreach (TalkRow line in _talks.LinesOf(Calls, moment))
        {
            _talks.Say(line);
            isAny = true;
        }

        return isAny;
    }

    private protected bool SayAll(int count) => SayAll($"{count}") || (count < s_numbers.Length && SayAll(s_numbers[count]));

    /// <summary>The same for whoever only passes the time: once he has said everything he is quiet for the day.</summary>
    private protected bool SayOnceToday(string moment) => _talks.SayFresh(Calls, moment, days: 1);

    /// <summary>The same for what happens again and again: each line is said once in a fight.</summary>
    private protected bool SayEachOnce(string moment)
    {
        int times = _said.GetValueOrDefault(moment);
        _said[moment] = times + 1;
        return times < _talks.LinesOf(Calls, moment).Count() && Say(moment);
    }

    /// <summary>The same where whatever is still being said belongs to a moment that is over.</summary>
    private protected bool SayInstead(string moment)
    {
        if (!_talks.LinesOf(Calls, moment).Any())
        {
            return false;
        }

        FallSilent();
        return Say(moment);
    }

    private protected void FallSilent() => World.Find<CallsUI>()?.FallSilent();

    /// <summary>A number is written as one, or as a word: when=3 or when=three.</summary>
    private protected bool Say(int count) => Say($"{count}") || (count < s_numbers.Length && Say(s_numbers[count]));

    /// <summary>It has been played: the talk here begins, where there is one, and the step is done.</summary>
    private protected void Finish()
    {
        if (GetBelow<QuestThing>(true) is { } thing)
        {
            thing.GoOn();
        }
        else if (Step.Spawn.IsGoal)
        {
            Step.Complete();
        }
    }

    private protected bool IsPlayerWithin(float metres) => Player is { } player && Vector3.Distance(player.Transform.Position, Transform.Position) < metres;

    /// <summary>A <see cref="Target"/> where nobody can stand; what is below this place still counts as what the kite hangs over.</summary>
    private protected Transform MarkTarget(Vector3 place)
    {
        SceneObject mark = World.Create("Target", Transform);
        mark.Transform.Position = place;
        return mark.Transform;
    }

    /// <summary>Whether it is seen from a place of its own.</summary>
    private protected bool IsLookedAt => _view is { IsDestroyed: false, Object.ActiveSelf: true };

    /// <summary>Shows it from a place of its own until <see cref="LookAway"/>, and never longer than until the player has lost or it is gone.</summary>
    /// <param name="eye">From here.</param>
    /// <param name="at">This is in the middle of the picture.</param>
    /// <param name="lens">How much is in it, from its lower to its upper edge, in degrees.</param>
    /// <param name="seconds">How long the way there takes.</param>
    internal VirtualCamera LookFrom(Vector3 eye, Vector3 at, float lens, float seconds = 0.6f)
    {
        if (!_view.IsAlive())
        {
            _view = World.Create("View", Transform).Add<VirtualCamera>();
            _view.Priority = ViewPriority;
        }

        (_view.FieldOfView, _view.BlendTime) = (lens, seconds);
        _view.Transform.Place(eye, Maths.Look(at - eye));
        _view.Object.SetActive(true);
        return _view;
    }

    /// <summary>The player sees what he always sees again.</summary>
    internal void LookAway()
    {
        if (_view.IsAlive())
        {
            _view.Object.SetActive(false);
        }
    }

    /// <summary>The same a little later, also when this is gone by then: what comes next may be seen from about there, and the picture doesn't fly to and fro.</summary>
    private protected void LookAwayAfter(float seconds)
    {
        if (_view.IsAlive())
        {
            _view.Transform.SetParent(null);
            _view.Object.DestroyAfter(seconds);
            _view = null;
        }
    }

    /// <summary>Whether something else than this keeps the player from walking meanwhile.</summary>
    private protected bool IsPlayerHeldByOthers => _held.IsAlive() && _held.IsHeldBeside(HoldName);

    private string HoldName => GetType().Name;

    /// <summary>Keeps the player where he is until <see cref="FreePlayer"/>, and never longer than until he has lost or it is gone.</summary>
    private protected void HoldPlayer(PlayerManager player, PlayerFreedom taken = PlayerFreedom.All)
    {
        _held = player;
        player.Hold(HoldName, taken);
    }

    private protected void FreePlayer()
    {
        if (_held.IsAlive())
        {
            _held.Release(HoldName);
        }

        _held = null;
    }

    /// <summary>Lets somebody do something with his arms, whatever his legs do.</summary>
    private protected void Gesture(ClipPlayer body, ClipTransition? gesture, float seconds, BodyParts parts = BodyParts.UpperBody)
    {
        if (gesture is { Clip: { } clip })
        {
            body.Layers[ClipPlayer.StoryLayer].Parts = parts;
            body.Play(clip, 0.08f, ClipPlayer.StoryLayer, true);
            if (_gestures.TryGetValue(body, out Routine? last))
            {
                last.Stop();
            }

            _gestures[body] = Run(End());
        }

        IEnumerator End()
        {
            yield return Wait.Seconds(seconds);
            _gestures.Remove(body);
            Rest(body);
        }
    }

    /// <summary>Whoever is still waving when it is over would never take his arm down.</summary>
    private protected void EndGestures()
    {
        foreach ((ClipPlayer body, Routine end) in _gestures)
        {
            end.Stop();
            Rest(body);
        }

        _gestures.Clear();
    }

    private static void Rest(ClipPlayer body)
    {
        if (body.IsAlive())
        {
            body.Layers[ClipPlayer.StoryLayer].FadeTo(0f, 0.25f);
        }
    }

    /// <summary>Whoever is led by something walks through walls, and stands on nothing, until he has his own feet back.</summary>
    private protected static void SwitchBody(PlayerManager player, bool isOn)
    {
        if (player.Get<CharacterBody>() is { } body)
        {
            body.Enabled = isOn;
        }
    }

    protected override void OnEnable() => _quests.OnProgressReset += BeginAgain;

    protected override void OnDisable()
    {
        _quests.OnProgressReset -= BeginAgain;

        EndGestures();
        LookAway();
        FreePlayer();
    }

    protected override void OnFrame()
    {
        if (!_isRestored)
        {
            _isRestored = true;
            if (Step.Progress is { isCompleted: false, current: > 0 and var done })
            {
                OnRestored(done);
            }
        }

        if (_hasBegun && Step.IsDone)
        {
            _hasBegun = false;
            OnEnded();
        }
        else if (!_hasBegun && Step.IsOpen)
        {
            _hasBegun = true;
            OnBegun();
        }
    }

    private void BeginAgain()
    {
        _hasBegun = false;
        LookAway();
        OnInterrupted();
        FreePlayer();
    }
}
