using Corvane.Engine;
using Corvane.Game.Fighters.Allies;
using Corvane.Game.Friends;
using Corvane.Game.Gangs;
using Corvane.Game.Interaction;
using Corvane.Game.Kit;
using Corvane.Game.Quests.Trackers;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Places;

/// <summary>
/// Around somebody who joins the player. What he has to say he says once; from then on he comes along, or waits, as he is told.
/// A friend who has time today is asked first what else there is, and whoever lies on the ground is helped up.
/// </summary>
public sealed class AllyInteractable : Interactable
{
    /// <summary>Who walks beside the player isn't meant by every press of the key: only whom he turns to.</summary>
    private const float LooksAt = 45f;

    /// <summary>He is sent to wait only by somebody who looks straight at him.</summary>
    private const float SendsAway = 18f;
    private const double SecondsBetween = 0.5;

    /// <summary>So long after a fight nobody is sent away: the player means whoever has lost it, and that one only just sits up.</summary>
    private const double AfterFight = 5.0;

    /// <summary>What he has to say; the one on his own body when empty.</summary>
    public DialogueTreeController? dialogueTreeController;
    public string npcId = "";
    public string npcName = "NPC";
    public bool triggerQuestOnInteract = true;
    public SceneObject? objectToHideOnInteract;

    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private DialogueObjectiveTracker _dialogueTracker = null!;
    [Inject] private Companions _companions = null!;
    [Inject] private NPCSpawner _friends = null!;
    [Inject] private Greetings _greetings = null!;
    [Inject] private Talks _talks = null!;

    private AllyAI? _ally;
    private bool _hasTalked, _follows, _hasTime, _isDown;
    private double _nextLook, _foughtAt = double.NegativeInfinity;

    internal override bool ComesLast => _hasTalked;

    internal override bool ComesAlong => !_isDown;

    /// <summary>Nobody who scrubs a wall or carries water sends his friend away by the key that he works with.</summary>
    internal override bool IsErrand => _hasTalked && !_isDown;

    protected override bool ServesFighters => _isDown;

    internal override bool Reply()
    {
        if (_friends.Find(Person) is not { } friend || _greetings.InPassing(friend) is not { } line)
        {
            return false;
        }

        _talks.Say(line, Transform.Position);
        return true;
    }

    private string Person => _ally?.characterData?.characterId ?? "";

    private bool TellsQuests => triggerQuestOnInteract && npcId.Length > 0;

    protected override void OnWake()
    {
        _ally = Object.GetAbove<AllyAI>();
        dialogueTreeController ??= Object.GetAbove<DialogueTreeController>();
        _hasTalked = dialogueTreeController == null;
        interactionType = InteractionType.DIALOGUE;
        Host.Texts.LanguageChanged += SayWhat;
        SayWhat(0);
    }

    protected override void OnDestroy() => Host.Texts.LanguageChanged -= SayWhat;

    protected override void OnFrame()
    {
        base.OnFrame();
        if (_ally == null)
        {
            return;
        }

        _foughtAt = IsFighting ? Time.Now : _foughtAt;
        bool hasTime = _hasTime;
        if (IsPlayerInRange && Time.Now >= _nextLook)
        {
            (_nextLook, hasTime) = (Time.Now + SecondsBetween, _companions.MayTalk(Person));
        }

        if (_ally.ShouldFollowPlayer != _follows || hasTime != _hasTime || _ally.IsDead != _isDown)
        {
            (_follows, _hasTime, _isDown) = (_ally.ShouldFollowPlayer, hasTime, _ally.IsDead);
            SayWhat(0);
            ShowPrompt();
        }
    }

    protected override bool IsOpen() => base.IsOpen() && (!_hasTalked || _isDown || (_ally != null && (_hasTime || !_follows || Time.Now - _foughtAt > AfterFight) && IsLookedAt()));

    protected override bool Act()
    {
        if (_isDown)
        {
            _ally!.HelpUp();
            return true;
        }

        if (_hasTalked)
        {
            if (_companions.TalkTo(Person))
            {
                return true;
            }

            Follow(_ally is { ShouldFollowPlayer: false });
            _ = Reply();
            return true;
        }

        _hasTalked = true;
        Leave();
        if (TellsQuests)
        {
            objectToHideOnInteract?.SetActive(false);
            if (Player is { } player && (_ally?.Transform ?? Transform) is { } body)
            {
                body.Place(body.Position, Maths.Turn(Maths.Yaw(player.Transform.Position - body.Position)));
            }
        }

        _uiRegistry.StartDialogue(dialogueTreeController!, _ =>
        {
            if (TellsQuests)
            {
                _dialogueTracker.OnNPCDialogue(npcId, null);
            }
        });
        Follow(true);
        return true;
    }

    private void Follow(bool follows)
    {
        if (_ally == null)
        {
            Log.Warning($"AllyInteractable on {Name} doesn't have an AllyAI component to enable following.");
            return;
        }

        if (follows)
        {
            _ally.EnableFollowPlayer();
        }
        else
        {
            _ally.WaitHere();
        }
    }

    /// <summary>Says what the key would do.</summary>
    private void SayWhat(int language)
    {
        string name = _ally?.characterData?.characterName ?? npcName;
        objName = _isDown ? Host.Texts.Get("ALLY_HELP", values: [name]) : _hasTalked && !_hasTime ? Host.Texts.Get(_ally is { ShouldFollowPlayer: false } ? "ALLY_COME" : "ALLY_WAIT", values: [name]) : name;
    }

    private bool IsLookedAt() => Player is { } player
        && Maths.Angle(Maths.Level(player.Transform.Forward), Maths.Level(Transform.Position - player.Transform.Position)) < (_hasTime || !_follows || _isDown ? LooksAt : SendsAway);
}
