using Corvane.Engine;
using Corvane.Game.Talk;

namespace Corvane.Game.Quests.World;

/// <summary>
/// Something that plays a part in a quest's step, beyond a talk or one press of the key. It is told when its step begins, is set
/// back by a defeat, goes on after a break, and ends. Beside somebody or something that the interact key serves
/// (<see cref="QuestThing"/>) it has the key as long as it wants it, and lets the talk there begin afterwards.
/// </summary>
public abstract class StepPart : Component, IQuestThing
{
    /// <summary>The block with what is called out meanwhile, where the quest names none with "call".</summary>
    public string remarks = "";

    [Inject] private QuestManager _quests = null!;
    [Inject] private Talks _talks = null!;

    private QuestStep? _step;
    private bool _hasBegun;

    public virtual bool MayLeave => true;

    public virtual bool IsInHand => false;

    public virtual Transform? Target => null;

    /// <summary>Whether the key is offered here now.</summary>
    internal virtual bool IsOffered => true;

    /// <summary>Whether the key is its own now. Otherwise it does what it does without it.</summary>
    internal virtual bool HasKey => false;

    private protected QuestStep Step => _step ??= new QuestStep(Host);

    private protected string Calls => Step.Calls.Length > 0 ? Step.Calls : remarks;

    public virtual void Bind(QuestStep step) => (_step, _hasBegun) = (step, false);

    /// <summary>The key has been pressed.</summary>
    /// <returns>Whether it did anything.</returns>
    internal virtual bool OnKey() => false;

    /// <summary>Its turn has come, for the first time or again.</summary>
    private protected virtual void OnBegun() { }

    /// <summary>So much of it was done already, before the game was left or the player went away. Its turn comes after that.</summary>
    private protected virtual void OnRestored(int done) { }

    /// <summary>The player has lost, and the step begins again.</summary>
    private protected virtual void OnInterrupted() { }

    private protected virtual void OnEnded() { }

    private protected bool Say(string moment) => _talks.Say(Calls, moment);

    protected override void OnEnable() => _quests.OnProgressReset += BeginAgain;

    protected override void OnDisable() => _quests.OnProgressReset -= BeginAgain;

    protected override void OnFrame()
    {
        if (_hasBegun && Step.IsDone)
        {
            _hasBegun = false;
            OnEnded();
        }
        else if (!_hasBegun && Step.IsOpen)
        {
            _hasBegun = true;
            if (Step.Progress is { current: > 0 and var done })
            {
                OnRestored(done);
            }

            OnBegun();
        }
    }

    private void BeginAgain()
    {
        _hasBegun = false;
        OnInterrupted();
    }
}
