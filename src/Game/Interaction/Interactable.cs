using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Talk;

namespace Corvane.Game.Interaction;

/// <summary>
/// A place where the interact key does something. It stands beside a volume that notices the player, and is offered while he
/// is in it, or has stopped a step before it, and <see cref="IsOpen"/> allows it. What to do is up to <see cref="Act"/>.
/// </summary>
public abstract class Interactable : Component, IInteractable, IVisited
{
    /// <summary>A place that has just appeared isn't meant yet.</summary>
    private const float ReadyAfter = 0.3f;
    private const float Height = 2f, Before = 90f, AtBack = 100f;

    /// <summary>How high over the ground the prompt hangs: over people's heads, over things, and over what lies on something.</summary>
    private protected const float OverHeads = 1.95f, OverThings = 1.35f, OverSmallThings = 0.55f;

    /// <summary>How wide the ground around a place is on which one can use it.</summary>
    internal const float Reach = 1.8f;

    /// <summary>
    /// Whoever stops so many metres before that ground and faces what he came for has arrived, if nothing is in between. Places
    /// farther away than the second needn't be measured.
    /// </summary>
    private const float Step = 1.3f, StepWithin = 7f;

    /// <summary>How far aside he may look then, and from what the kite hangs over, how slow is stopped, and how high something in between is noticed: one looks over a counter.</summary>
    private const float StraightAhead = 40f, Ahead = 65f, Stopped = 0.4f, Chest = 1f, Eyes = 1.6f;

    /// <summary>Whoever only shifts his weight keeps the sign: it goes so many degrees and metres later than it came.</summary>
    private const float Shifts = 20f, ShiftsMetres = 0.3f;

    /// <summary>Across so many metres one speaks to whoever is in full view, and what the kite hangs over is meant from there.</summary>
    private const float InView = 4.2f, AlmostThere = 2.2f;

    /// <summary>Whoever has stopped so far before a door and looks at it sees what it is.</summary>
    private const float BeforeDoor = 2.8f;

    /// <summary>Farther than this nobody talks: he goes there first.</summary>
    private const float TalkingDistance = 2.8f;

    /// <summary>Whoever hands something over stands before whom it is for.</summary>
    private const float AtArmsLength = 0.3f, HandsOver = 1.5f, BeforeHim = 1.1f, Knee = 0.45f;
    private const float OneFoot = 0.3f, Faded = 0.5f;
    private const int Solid = (1 << Layers.Default) | (1 << Layers.Obstacle);

    public InteractionType interactionType = InteractionType.INTERACT;

    /// <summary>What the prompt says.</summary>
    public string objName = "";

    [Inject] private GameManager _game = null!;
    [Inject] private PlacesInReach _placesInReach = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private PlayerRegistry _playerRegistry = null!;

    private bool _isInside;
    private double _readyAt;
    private Collider? _ground;
    private PersonFigure? _beside;

    /// <summary>Whether the player is here and would be served.</summary>
    public bool IsPlayerInRange { get; private set; }

    /// <summary>Whether the player has stopped a step before its ground, or sees it from across some metres.</summary>
    internal bool IsStepAhead { get; private set; }

    /// <summary>How many metres before its ground he was when that was last asked.</summary>
    private float _left;

    /// <summary>Whether he only sees it from there, and stands before nothing yet.</summary>
    internal bool IsAcross => IsStepAhead && _left > (_placesInReach.IsUnderKite(this) ? AlmostThere : Step);

    /// <summary>Where somebody looks who means it.</summary>
    internal virtual Vector3 LookedAt => Transform.Position;

    /// <summary>The part of it that is nearest to where he looks, where it is wide.</summary>
    internal virtual Vector3 MeantAt => LookedAt;

    /// <summary>From where somebody answers, if anybody does: a customer stands before the counter, and speaks to whoever is behind it.</summary>
    internal virtual Vector3? AnswersFrom => interactionType == InteractionType.DIALOGUE ? LookedAt : null;

    /// <summary>Whom or what it is about, where that is somebody or something else than what stands here.</summary>
    internal virtual Transform? StandsFor => null;

    /// <summary>Over what its prompt hangs: a thing that he stands before is not where he stands.</summary>
    internal virtual Vector3 SignedAt => LookedAt;

    /// <summary>How high over that spot its prompt hangs.</summary>
    internal virtual float SignHeight => interactionType == InteractionType.INTERACT ? OverThings : OverHeads;

    /// <summary>Whether its prompt keeps to the picture's rim, because all the rest is looked at.</summary>
    internal virtual bool KeepsToRim => false;

    /// <summary>Whether he is bent over it and sees nothing else.</summary>
    internal virtual bool HasHisEyes => false;

    /// <summary>Whether there is nothing to press just now, and the prompt only tells what to wait for.</summary>
    internal virtual bool IsToBeWatched => false;

    /// <summary>Whether somebody waits here for what the player carries.</summary>
    internal virtual bool IsAwaited => false;

    /// <summary>Whether he could be the one, and only what he says to it tells.</summary>
    internal virtual bool MayBeTried => false;

    /// <summary>Whether the key holds out to him what the player carries, and the prompt says so.</summary>
    internal virtual bool IsHandedTo => MayBeTried;

    /// <summary>Whether it is meant sooner than whatever else is in reach.</summary>
    internal virtual bool ComesFirst => false;

    /// <summary>Whether the step that the player follows is done with it.</summary>
    internal virtual bool DoesStep => false;

    /// <summary>The same where no kite tells: he looks for it himself.</summary>
    internal virtual bool IsSought => DoesStep;

    /// <summary>Whether it is offered only where nothing else is in reach.</summary>
    internal virtual bool ComesLast => false;

    /// <summary>Whether it is a friend who only walks with the player.</summary>
    internal virtual bool ComesAlong => false;

    /// <summary>Whether whoever stands at it and looks at it doesn't mean a door beside it.</summary>
    internal virtual bool ComesBeforeDoors => false;

    /// <summary>Whether something can be bought here now, also by whoever speaks to the seller first.</summary>
    internal virtual bool HasGoods => false;

    /// <summary>Whether it is always there, and can wait while a quest wants something right beside it.</summary>
    internal virtual bool IsPastime => false;

    /// <summary>Whether one stops before it only to look over it: a counter or a picture, and no bench.</summary>
    internal virtual bool HasFront => false;

    /// <summary>Whether it can wait until a quest's game is over.</summary>
    internal virtual bool IsErrand => IsPastime;

    /// <summary>Whether it is somebody who is hardly drawn, because he stands before the lens.</summary>
    internal bool IsFaded => Figure is { IsDestroyed: false, Gone: > Faded };

    /// <summary>Whoever has the sign is seen, wherever he stands.</summary>
    internal void KeepSeen()
    {
        const double AfterSign = 0.5;
        if (Figure is { } him)
        {
            him.SoughtUntil = Math.Max(him.SoughtUntil, Time.Now + AfterSign);
        }
    }

    /// <summary>Who is asked here: his picture is above this, or beside it on the same body.</summary>
    private PersonFigure? Figure => Object.GetAbove<PersonFigure>(true) ?? (_beside ??= Object.GetAbove<ClipPlayer>(true)?.Object.GetBelow<PersonFigure>());

    /// <summary>Whether somebody is who is asked here, or sells.</summary>
    internal virtual bool IsAbout(PersonFigure person) => Figure == person;

    /// <summary>Whether only somebody who has seen its prompt, or stands before it, can mean it.</summary>
    internal virtual bool IsMeantOnSight => IsPastime;

    /// <summary>Whether it is somebody, who is spoken to where he is seen.</summary>
    internal virtual bool IsPerson => interactionType == InteractionType.DIALOGUE;

    /// <summary>Whether the step that the player follows needs it too, wherever the kite hangs meanwhile.</summary>
    internal virtual bool TakesPartInStep => DoesStep;

    /// <summary>Whether the kite may hang over its sign right before the goal. Whoever pushes a trolley has still to see where to.</summary>
    internal virtual bool IsGoalItself => TakesPartInStep;

    /// <summary>Whether it can wait while a quest wants something else near, unless he looks straight at it.</summary>
    internal virtual bool WantsLook => false;

    /// <summary>Whether whoever rides needn't get off for it.</summary>
    protected virtual bool ServesRiders => false;

    /// <summary>Whether it is there for the middle of a fight.</summary>
    protected virtual bool ServesFighters => false;

    /// <summary>Whether it also serves whoever has stopped a step before it.</summary>
    protected virtual bool ServesFromStep => true;

    /// <summary>Whether he has to go there first all the same.</summary>
    protected virtual bool IsDoneThere => !ServesFromStep;

    protected PlayerManager? Player => _playerRegistry.PlayerManager;

    private protected bool IsFighting => _fights.IsCombatModeEnabled;

    /// <summary>Where the player looks.</summary>
    protected Vector3 PlayerLook => _placesInReach.Look;

    /// <summary>Whether the way to the quest leads here.</summary>
    protected bool IsNextOnWay => _placesInReach.IsUnderKite(this);

    /// <summary>Whether the player has it right before his eyes.</summary>
    protected bool IsInView => _placesInReach.IsInMiddle(this);

    /// <summary>Whether the player has it before his eyes at all.</summary>
    private protected bool IsBeforeEyes => _placesInReach.IsInFullView(this);

    /// <summary>Whether the player stands in the middle of it or has it before him. A pastime isn't offered to whoever turns his back on it.</summary>
    protected bool IsBeforePlayer => Player is not { } player || (Maths.Level(LookedAt - player.Transform.Position) is var way
        && (way.Length() < PlacesInReach.Within || Maths.Angle(_placesInReach.Look, way) < Before));

    /// <summary>Whether he has turned away from it, and doesn't look there past his own shoulder either.</summary>
    private protected bool IsAtPlayersBack => Player is { } player && Maths.Level(MeantAt - player.Transform.Position) is var way && Maths.Angle(_placesInReach.Look, way) > AtBack
        && (Host.Cameras.Main is not { } camera || Maths.Angle(Maths.Level(camera.View.Forward), way) > Ahead);

    /// <summary>Of something wide, with its middle there, the part that he stands before.</summary>
    private protected Vector3 NearestAlong(Vector3 middle, float half) =>
        Player is { } player ? middle + Transform.Right * Math.Clamp(Vector3.Dot(player.Transform.Position - middle, Transform.Right), -half, half) : middle;

    /// <summary>Adds a place to a scene, with a volume around where one stands to use it.</summary>
    public static T Place<T>(Scene scene, string name, Vector3 place, float yaw, Action<T>? prepare = null, float reach = Reach) where T : Interactable, new()
    {
        SceneObject spot = scene.World.Create(name, scene: scene, active: false);
        spot.Layer = Layers.Trigger;
        spot.Transform.Place(place, Maths.Turn(yaw));
        BoxCollider box = spot.Add<BoxCollider>();
        box.IsVolume = true;
        box.VisitorMask = 1 << Layers.Player;
        box.Center = new Vector3(0f, Height * 0.5f, 0f);
        box.Size = new Vector3(reach, Height, reach);
        T made = spot.Add<T>();
        prepare?.Invoke(made);
        spot.SetActive(true);
        return made;
    }

    /// <summary>In a fight nobody goes anywhere by himself: there it serves whoever stands at it.</summary>
    private bool IsServing => (_isInside || IsStepAhead) && IsReady && !(IsFighting && WayThere != null);

    /// <summary>Whether it would serve somebody who stood there.</summary>
    internal bool IsReady => Time.Now >= _readyAt && _placesInReach.IsReady(this, Time.Now) && !_game.IsLoading && !_game.IsInteractionLocked && IsOpen();

    public bool Interact(Interactor? interactor) => IsActiveAndEnabled && IsServing && Act();

    /// <summary>Where he has to go first: people hear him across a table, but nobody takes a thing from across the street, or gives one. Nothing if he is there.</summary>
    internal Vector3? WayThere
    {
        get
        {
            if (WayToHandOver is { } before)
            {
                return before;
            }

            if (_isInside || Player is not { IsRiding: false } player || (_ground ??= Get<Collider>()) is not { } ground)
            {
                return null;
            }

            float near = IsDoneThere ? 0f : IsAwaited ? AtArmsLength : interactionType switch { _ when IsPerson => TalkingDistance, InteractionType.INTERACT => Step, _ => AlmostThere };
            Vector3 stands = player.Transform.Position, way = Maths.Level(ground.NearestPoint(stands + Vector3.UnitY * Chest) - stands);
            if (way.Length() < near)
            {
                return null;
            }

            // One foot inside: at the rim itself he wouldn't be there yet.
            Vector3 rim = stands + way + Maths.Normalize(Maths.Level(Transform.Position - stands - way)) * OneFoot;
            return Host.Navigation.CanReach(stands, rim) ? rim : Transform.Position;
        }
    }

    /// <summary>Nobody throws a glass to a guest: he brings it, unless a table is in between.</summary>
    private Vector3? WayToHandOver => interactionType == InteractionType.DIALOGUE && IsAwaited && Player is { IsRiding: false } player && Maths.Level(LookedAt - player.Transform.Position) is var way
        && way.Length() is > HandsOver and var length && way * (1f - BeforeHim / length) is var steps && IsFree(player.Transform.Position + Vector3.UnitY * Knee, steps) ? player.Transform.Position + steps : null;

    /// <summary>Says a word to whoever presses the key before him while there is nothing to be done; false for whoever has none.</summary>
    internal virtual bool Reply() => false;

    /// <summary>The player comes to him now: whoever is on his way somewhere stops.</summary>
    internal virtual void Await()
    {
    }

    /// <summary>Answers whoever has pressed the key and has come here only because of that.</summary>
    internal bool AnswerAtOnce() => IsActiveAndEnabled && IsReady && Act();

    public void OnVisitorEntered(Collider visitor) => _isInside |= visitor.Object.Tag == "Player";

    public void OnVisitorLeft(Collider visitor)
    {
        if (visitor.Object.Tag == "Player")
        {
            _isInside = false;
            Offer(false);
        }
    }

    /// <summary>What happens; true if it did.</summary>
    protected abstract bool Act();

    /// <summary>Whether there is anything to do here now. Nobody is served in a fight, or while he sits or rides.</summary>
    protected virtual bool IsOpen() => (ServesFighters || _fights.GetCurrentCombatState() == CombatModeState.Normal) && Player is not { IsSitting: true } && (ServesRiders || Player is not { IsRiding: true });

    /// <summary>Says what the key does now.</summary>
    protected void ShowPrompt() => _placesInReach.Refresh(this);

    protected override void OnEnable() => _readyAt = Time.Now + ReadyAfter;

    protected override void OnDisable()
    {
        // A volume that is switched off never tells who leaves it.
        _isInside &= Object.IsActive;
        IsStepAhead = false;
        Offer(false);
        if (_placesInReach.Offered == this)
        {
            _placesInReach.Remove(this);
        }
    }

    protected override void OnFrame()
    {
        IsStepAhead = !_isInside && IsRightAhead();
        if (_isInside || IsStepAhead || IsPlayerInRange || _placesInReach.Offered == this)
        {
            Offer(IsServing);
            _placesInReach.Choose();
        }
    }

    /// <summary>The player says to himself why nothing comes of it now.</summary>
    protected void Wonder(string textKey, params object[] values) => Host.Services.Resolve<Talks>()?.CallOut(Player?.character?.characterId ?? "", textKey, values);

    /// <summary>Takes the prompt away until the place is open again.</summary>
    protected void Leave() => Offer(false);

    /// <summary>Switches the volume off: once is enough. Whoever switches it on again opens the place anew.</summary>
    protected void Close()
    {
        if (Get<Collider>() is { } volume)
        {
            volume.Enabled = false;
        }

        _isInside = IsStepAhead = false;
        Offer(false);
    }

    /// <summary>Whoever follows the kite sees on his way already what the key will do there.</summary>
    private bool IsRightAhead()
    {
        if (!ServesFromStep || Player is not { } player || Vector3.DistanceSquared(player.Transform.Position, Transform.Position) > StepWithin * StepWithin
            || (_ground ??= Get<Collider>()) is not { Enabled: true } ground)
        {
            return false;
        }

        bool isNext = _placesInReach.IsUnderKite(this), isPerson = interactionType == InteractionType.DIALOGUE;
        if (!isNext && !IsStepAhead && player.Speed > Stopped)
        {
            return false;
        }

        Vector3 chest = player.Transform.Position + Vector3.UnitY * Chest, way = Maths.Level(ground.NearestPoint(chest) - chest);
        _left = way.Length();
        float keeps = IsStepAhead && player.Speed < Stopped ? 1f : 0f;
        bool isLookedAt = _left - ShiftsMetres * keeps < (interactionType == InteractionType.TELEPORT && !isNext ? player.Speed < Stopped ? BeforeDoor : Step : isNext || !IsPastime ? AlmostThere : Step) && Maths.Angle(_placesInReach.Look, Maths.Level(MeantAt - chest)) < (isNext ? Ahead : StraightAhead) + Shifts * keeps;
        return (isLookedAt || (_left < (isNext ? StepWithin : isPerson ? InView : 0f) && _placesInReach.IsInFullView(this))) && IsSeen(chest, way);
    }

    /// <summary>Whether no wall stands before the ground on which one uses it.</summary>
    internal bool IsInSight => Player is { } player && (_ground ??= Get<Collider>()) is { } ground && player.Transform.Position + Vector3.UnitY * Chest is var chest && IsSeen(chest, Maths.Level(ground.NearestPoint(chest) - chest));

    private bool IsSeen(Vector3 chest, Vector3 way) => IsFree(chest, way) || (interactionType != InteractionType.TELEPORT && IsFree(chest + Vector3.UnitY * (Eyes - Chest), way));

    private bool IsFree(Vector3 from, Vector3 way) => way.Length() is var length && (length < 0.01f || !Host.Physics.Ray(from, way / length, length, Solid, out _));

    private void Offer(bool isOffered)
    {
        if (isOffered == IsPlayerInRange)
        {
            return;
        }

        IsPlayerInRange = isOffered;
        if (isOffered)
        {
            _placesInReach.Add(this);
        }
        else
        {
            _placesInReach.Remove(this);
        }
    }
}
