using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;
using Corvane.Engine.Interface;
using Corvane.Engine.Navigation;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Interaction;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.World;
using Corvane.Game.Social;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Staging;
using Corvane.Game.Things;
using Corvane.Game.Things.Clothes;
using Corvane.Game.UI.Friends;

namespace Corvane.Game.Friends;

/// <summary>
/// A friend in the flesh. Whoever speaks to him hears the next part of his story if it is time for it; else he asks what
/// the player has in mind. The component lies on the volume around the body.
/// </summary>
public sealed partial class SocialNPC : Interactable
{
    private const float DegreesPerSecond = 300f;

    /// <summary>What they say to whoever holds out to them what is for somebody else.</summary>
    private const string Refusals = "hands";

    private static readonly Color s_love = Color.Parse("F28FB0");

    public NPCDataSO? npcData;
    public PersonFigure? figure;
    public ClipPlayer? clips;
    public NavigationAgent? agent;

    /// <summary>What others bump into while he stands.</summary>
    public Collider? solid;
    public ClipTransition[] idleAnimations = [];
    public Mixer? walkAnimation;

    /// <summary>The sign over him: a heart for one, a word for everybody else.</summary>
    public SceneObject? information;
    public Label? informationSign;
    public Image? informationRing;

    /// <summary>Seconds until he shifts his weight.</summary>
    public float minAnimationChangeTime = 5f;
    public float maxAnimationChangeTime = 15f;

    [Inject] private Talks _talks = null!;
    [Inject] private FriendTalks _friendTalks = null!;
    [Inject] private TalkDays _days = null!;
    [Inject] private Meetings _meetings = null!;
    [Inject] private RelationshipSystemManager _relationships = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private Hands _hands = null!;
    [Inject] private Greetings _greetings = null!;

    private WayPast? _wayPast;
    private Dictionary<string, Transform>? _takesPart;
    private Attention? _attention;
    private MiniMapObject? _icon;

    /// <summary>Why he is here.</summary>
    private NPCScheduleEntry? _entry;
    private HeldThing? _thing;
    private bool _isOccupied;
    private float _restYaw;
    private float _wantedYaw;
    private double _nextAnimationChangeTime;
    private int _currentAnimationIndex = -1;

    public string NPCId => npcData?.npcId ?? "";

    public string NPCName => npcData?.npcName ?? Name;

    /// <summary>Whether he has the player's attention: in a talk, or while the menu asks what to do.</summary>
    public bool IsInteracting { get; private set; }

    /// <summary>Who moves and turns.</summary>
    public Transform Body => Transform.Parent ?? Transform;

    /// <summary>Where he sells something now.</summary>
    internal Interactable? Counter
    {
        get
        {
            if (Body.Object.Get<PersonFigure>() is not { } seller)
            {
                return null;
            }

            List<Interactable> all = [];
            World.FindAll(all);
            return all.Find(place => place.HasGoods && place.IsAbout(seller));
        }
    }

    private string BondId => npcData?.relationShipData?.characterId ?? "";

    private int Level => _relationships.GetRelationshipData(BondId)?.relationshipLevel ?? npcData?.relationShipData?.startingRelationshipLevel ?? 0;

    /// <summary>Makes him somebody, before he wakes.</summary>
    public void Bind(NPCDataSO friend, NPCScheduleEntry entry)
    {
        (npcData, _entry) = (friend, entry);
        interactionType = InteractionType.DIALOGUE;
        _takesPart = new Dictionary<string, Transform> { [friend.npcId] = Body };
        if (figure != null && Host.Services.Resolve<Talks>()?.BodyOf(friend.npcId) is { Length: > 0 } body)
        {
            figure.Person = body;
            Host.Services.Resolve<SkinManager>()?.Dress(figure);
        }

        if (entry.scheduleAnimations.Length > 0)
        {
            SetIdleAnimations([.. entry.scheduleAnimations.Select(clip => new ClipTransition { Clip = Host.Animation.ClipOf(clip) })]);
        }
    }

    /// <summary>Whether he is there already: nobody is asked to come to where he stands.</summary>
    internal bool IsAt(NPCScheduleEntry? place) => place != null && _entry?.IsSamePlace(place) == true;

    /// <summary>Answers whoever speaks to him, also from where nobody would be served.</summary>
    internal bool Answer() => IsActiveAndEnabled && Act();

    /// <summary>Plays one of his talks, and runs what follows from it, also when something breaks it off.</summary>
    public void PlayDialogue(string talk, Action? ended = null) => _talks.Start(talk, _ =>
    {
        EndInteraction();
        ended?.Invoke();
    }, _takesPart);

    /// <summary>Plays a talk for which he has time once a day. Who was called away in the middle of it may begin again.</summary>
    public void SpendTime(string talk)
    {
        NPCDataSO friend = npcData!;
        _talks.Start(talk, success =>
        {
            if (success)
            {
                if (talk.Contains(FriendTalks.Step, StringComparison.Ordinal))
                {
                    _days.MarkOwnStoryToday(friend);
                }
                else
                {
                    _days.MarkAsInteractedToday(friend);
                }

                _meetings.End(friend.npcId, talk);
                GetCloser(talk);
                if (_talks.Find(talk + "_won") != null && friend.canSpar)
                {
                    // What he has asked for is settled at once.
                    Spar(Body.Position, _restYaw, talk);
                    return;
                }
            }

            EndInteraction();
        }, _takesPart);
    }

    public void EndInteraction()
    {
        if (!IsInteracting || !this.IsAlive())
        {
            return;
        }

        IsInteracting = false;
        _wantedYaw = _restYaw;
        SetPartner(null);
        PlayRandomIdleAnimation();
        GoOn();
    }

    /// <summary>What he does in somebody else's scene, until <see cref="ResumeIdleAnimation"/>. Meanwhile nobody takes him away.</summary>
    public void PlayHugClip(ClipTransition clip, Vector3 place, float yaw)
    {
        Leave();
        StopOnWay();
        IsInteracting = true;

        // So near they would push each other away.
        SetSolid(false);
        Body.Place(place, Maths.Turn(yaw));
        _wantedYaw = yaw;
        clips?.Play(clip);
    }

    public void ResumeIdleAnimation()
    {
        IsInteracting = false;
        _wantedYaw = _restYaw = Body.Yaw;
        SetSolid(true);
        PlayRandomIdleAnimation();
        GoOn();
    }

    public void SetIdleAnimations(ClipTransition[] animations)
    {
        idleAnimations = animations;
        (_nextAnimationChangeTime, _currentAnimationIndex) = (0.0, -1);
    }

    public void RefreshInteractIndicator()
    {
        bool isLoved = _relationships.IsCurrentGirlfriend(BondId);
        (Color color, string sign) = isLoved ? (s_love, "heart") : (Palette.Yellow, "comment");
        if (informationSign != null && informationRing != null)
        {
            informationRing.OutlineColor = informationSign.Color = color;
            informationSign.Text = $"<sprite name=\"{sign}\">";
        }
    }

    /// <summary>Who has asked the player to come is meant, and whoever is to get a present; not the chair or the friend beside him.</summary>
    internal override bool ComesFirst => IsMeeting || _quests.AskForPresent(NPCId, _time.CurrentTimeOfDay);

    /// <summary>Whoever has had his time today lets the player reach what stands beside him: his till, his counter.</summary>
    internal override bool ComesLast => !ComesFirst && !_days.HasTimeToday(NPCId);

    internal override bool WantsLook => true;

    /// <summary>Nobody who scrubs a wall beside him wants to give him a present.</summary>
    internal override bool IsErrand => !IsHandedTo;

    /// <summary>He could be the one; what he has promised to show can wait so long.</summary>
    internal override bool IsHandedTo => _hands.AreWaitedFor && _talks.LinesOf(Refusals, NPCId).Any();

    /// <summary>He has always a word for whoever stands before him.</summary>
    internal override bool Reply()
    {
        if (npcData == null || IsInteracting || _greetings.InPassing(npcData) is not { } line)
        {
            return false;
        }

        _talks.Say(line, Body.Position);
        return true;
    }

    private bool IsMeeting => IsAt(_meetings.WhereWaits(NPCId));

    /// <summary>Whoever is on his way to where he waits for the player talks there.</summary>
    protected override bool IsOpen() => npcData != null && !(IsWalking && IsMeeting) && !IsInteracting && base.IsOpen();

    protected override bool Act()
    {
        if (npcData == null || (IsWalking && IsMeeting) || IsInteracting)
        {
            return false;
        }

        if (!ComesFirst && Body.Object.GetBelow<QuestPerson>()?.SendOn() == true)
        {
            return true;
        }

        if (_hands.Thing.Length > 0 && (!ComesFirst || IsHandedTo) && _talks.Say(Refusals, NPCId))
        {
            _hands.Mistake();
            return true;
        }

        Leave();
        StopOnWay();
        IsInteracting = true;
        _restYaw = _wantedYaw = Body.Yaw;
        if (Player is { } player)
        {
            // Whoever is at work only looks up.
            _wantedYaw = agent != null ? Maths.Yaw(player.Transform.Position - Body.Position) : _restYaw;
            SetPartner(player.Transform);
        }

        bool isAwaited = _quests.WaitForPresent(NPCId, _time.CurrentTimeOfDay);
        if (_relationships.HasPendingCheatDiscovery(BondId))
        {
            HearOfAnother();
        }
        else if (!isAwaited && IsMeeting)
        {
            SpendTime(_meetings.TalkOf(NPCId)!);
        }
        else if (!isAwaited && !_days.HasInteractedToday(NPCId) && _friendTalks.NextStep(NPCId, Level) is { } step && _meetings.MayBeHad(step, _entry))
        {
            SpendTime(step);
        }
        else if (World.Find<SocialInteractUI>(true) is { } menu)
        {
            menu.OpenUI(this);
        }
        else
        {
            Log.Warning($"[SocialNPC] SocialInteractUI not found! Cannot open interaction UI for {NPCName}");
            EndInteraction();
        }

        return true;
    }

    protected override void OnWake()
    {
        _attention = Body.Object.Get<Attention>();

        // Before there is a phone, the map tells who has time.
        _icon = Object.Add<MiniMapObject>();
        (_icon.Icon, _icon.IconColor, _icon.IconSize) = ("comment", Palette.Yellow, 34f);
    }

    protected override void OnEnable()
    {
        objName = _talks.NameOf(NPCId);
        base.OnEnable();
        _restYaw = _wantedYaw = Body.Yaw;
        PlayRandomIdleAnimation();
        RefreshInteractIndicator();
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        _wayPast?.Close();
        StopWalking();
        IsInteracting = IsSparring;
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        _wayPast ??= solid == null ? null : new WayPast(solid);
        _wayPast?.Watch(Player);
        bool isFree = !IsWalking && !IsInteracting, hasTime = !ComesLast;
        if (information != null && information.ActiveSelf != (isFree && hasTime))
        {
            information.SetActive(isFree && hasTime);
            RefreshInteractIndicator();
        }

        _icon?.Enabled = hasTime;

        SetOccupied(isFree);
        if (IsWalking)
        {
            Walk();
            return;
        }

        // In a staged talk the stage says where he looks.
        if (MathF.Abs(Maths.DeltaAngle(Body.Yaw, _wantedYaw)) > 0.5f && Body.Object.Get<StageActor>() == null)
        {
            Body.Place(Body.Position, Maths.Turn(Maths.MoveTowardAngle(Body.Yaw, _wantedYaw, DegreesPerSecond * Time.FrameTime)));
        }

        if (!IsInteracting && idleAnimations.Length > 1 && Time.Now >= _nextAnimationChangeTime)
        {
            PlayRandomIdleAnimation();
        }
    }

    /// <summary>An hour together counts by itself where no answer in it does.</summary>
    private void GetCloser(string talk)
    {
        if (talk.Contains(FriendTalks.Date, StringComparison.Ordinal))
        {
            _relationships.TryDateCharacter(BondId);
            _relationships.IncreaseRelationshipLevel(BondId, _relationships.Growth.date, true);
        }
        else if (_talks.Find(talk)?.Rows.Exists(row => row.Effects.Any(effect => effect.Person == NPCId)) == false)
        {
            _relationships.IncreaseRelationshipLevel(BondId, _relationships.Growth.smallTalk, true);
        }
    }

    /// <summary>She was replaced, and hears it from the player.</summary>
    private void HearOfAnother()
    {
        string id = BondId;
        int lost = _relationships.ResolveCheatDiscovery(id);
        _days.MarkInteractedTodayExternal(NPCId);
        void Tell()
        {
            if (lost > 0)
            {
                _relationships.ShowFloatingPopup(id, $"-{lost}", false);
            }
        }

        PlayDialogue($"{NPCId}_found_out", Tell);
    }

    /// <summary>For a talk or a walk he puts away what he has in his hands.</summary>
    private void SetOccupied(bool isOccupied)
    {
        if (_isOccupied == isOccupied || clips == null || _entry is not { scheduleThing.Length: > 0 })
        {
            return;
        }

        _isOccupied = isOccupied;
        _thing?.Object.Destroy();
        _thing = isOccupied ? HeldThing.Give(clips, _entry.scheduleThing) : null;
        if (_thing != null)
        {
            _thing.InBothHands = _thing.NeedsBothHands;
        }
    }

    private void SetPartner(Transform? partner)
    {
        if (_attention != null)
        {
            _attention.Partner = partner;
        }
    }

    /// <summary>Never the same twice in a row, where he has several.</summary>
    private void PlayRandomIdleAnimation()
    {
        if (clips == null || idleAnimations.Length == 0)
        {
            return;
        }

        int next = Host.ShowChance.Whole(0, idleAnimations.Length - (_currentAnimationIndex < 0 || idleAnimations.Length == 1 ? 0 : 1));
        _currentAnimationIndex = idleAnimations.Length > 1 && _currentAnimationIndex >= 0 && next >= _currentAnimationIndex ? next + 1 : next;
        clips.Play(idleAnimations[_currentAnimationIndex]);
        _nextAnimationChangeTime = Time.Now + Host.ShowChance.Between(minAnimationChangeTime, maxAnimationChangeTime);
    }
}
