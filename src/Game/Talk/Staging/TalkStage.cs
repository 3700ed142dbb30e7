using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Cameras;
using Corvane.Engine.Effects;
using Corvane.Engine.Graphics;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters;
using Corvane.Game.Fighters.Allies;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Gangs;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Social;
using Corvane.Game.Talk.Files;
using Corvane.Game.Talk.Trees;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Talk.Staging;

/// <summary>
/// Shows the people of a talk as a film would: puts them on their marks, lets them look and move as the talk's file says,
/// and cuts from picture to picture. Where there is no ground for it, the talk goes on with portraits.
/// </summary>
[StepOrder(Late = 60)]
public sealed partial class TalkStage : Component
{
    private const int InFront = 100;
    private const float Aura = 1.5f;

    /// <summary>Whoever isn't in a scene and stands so near to somebody who is would look out from behind his head.</summary>
    private const float AtElbow = 2f;

    /// <summary>Whoever came for the talk stays there if he stands so many metres from the player when it is over.</summary>
    private const float LeastLeft = 1f, MostLeft = 9f;

    /// <summary>Whoever belongs to the next step is put there some frames after the talk: nobody is pushed out of him before our eyes.</summary>
    private const double ComeBackWithin = 0.4;

    private double _makesRoomUntil = double.NegativeInfinity;

    [Inject] private DialogueNotices _notices = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private Companions _companions = null!;
    [Inject] private Elbowroom _elbowroom = null!;
    [Inject] private Speech _speech = null!;

    private readonly List<StageActor> _actors = [];
    private readonly List<Vector3> _marks = [];
    private readonly List<Renderer> _hidden = [], _parts = [];
    private readonly List<ShopCounter> _counters = [];

    /// <summary>What glows and flutters about the player would fill a close picture.</summary>
    private readonly List<EffectEmitter> _auras = [];
    private VirtualCamera _camera = null!;
    private StageGround _ground = null!;
    private ShotFinder _finder = null!;
    private ShotRules _rules = new();
    private DialogueTree? _tree;
    private Vector3 _freeSide;

    /// <summary>Whether it shows a talk now.</summary>
    public bool IsOn => _tree != null;

    /// <summary>The picture that is shown, by the name of its kind.</summary>
    public string Picture { get; private set; } = "";

    /// <summary>How many pictures it has taken.</summary>
    public int PictureCount { get; private set; }

    /// <summary>How much is wrong with it; above 10 something is hidden. A view chosen by hand is as it was meant.</summary>
    public float Fault => _view == null ? _finder.Cost : 0f;

    protected override void OnWake()
    {
        _ground = new StageGround(Host);
        _finder = new ShotFinder(Host) { MakesRoom = MayGoOn };
        _camera = World.Create("Shot", Transform, active: false).Add<VirtualCamera>();
        (_camera.Priority, _camera.BlendTime, _camera.CutsAway) = (InFront, 0f, true);
        _notices.Started += Begin;
        _notices.Paused += Rest;
        _notices.Finished += End;
        _notices.SubtitlesRequested += Show;
        _notices.SubtitlesRequested += PlaceName;
        _notices.ChoiceRequested += Show;
    }

    protected override void OnDestroy()
    {
        End();
        _notices.Started -= Begin;
        _notices.Paused -= Rest;
        _notices.Finished -= End;
        _notices.SubtitlesRequested -= Show;
        _notices.SubtitlesRequested -= PlaceName;
        _notices.ChoiceRequested -= Show;
    }

    private DialogueScreen? Screen => World.Find<DialogueScreen>(true);

    private void Begin()
    {
        if (_notices.Running is not { Talk: { Kind: not TalkKind.Calls } talk } tree || _players.PlayerManager is not { } player || IsOn)
        {
            return;
        }

        if (!FindGround(tree, talk, player, out List<Role> roles))
        {
            Log.Info($"[TalkStage] There is no room for '{talk.Id}' here; it is told with portraits.");
            return;
        }

        (_tree, _talk, _rules) = (tree, talk, new ShotRules());
        (_speaker, _listener, _subject, _row, _spoken, _asker) = (null, null, null, null, null, "");
        _hasSeenPlace = false;
        _seenThings.Clear();
        _last.Clear();
        World.Find<FigurantPool>()?.MakeRoom(_marks, _freeSide);
        for (int i = 0; i < roles.Count; i++)
        {
            _actors.Add(Enter(roles[i], _marks[i], player));
        }

        if (talk.Kind == TalkKind.Scene && _quests.GetQuest(talk.Quest) is { questType: QuestType.Main })
        {
            _companions.StepAside(body => _actors.Exists(actor => actor.Object == body));
        }

        HideDoubles();
        TurnEyesAway();
        HideHelp();
        HideReplaced();
        HideAuras(player.Transform.Position);
        foreach (StageActor actor in _actors)
        {
            if (!_staysSeated)
            {
                Face(actor);
            }

            actor.Light(actor.Eyes + _freeSide);
        }

        foreach (PersonMark mark in talk.People.OfType<PersonMark>())
        {
            Apply(mark, 0f);
        }

        if (Screen is { } screen)
        {
            screen.IsStaged = true;
            screen.Spoken = OnLetter;
            screen.IsTimed = talk.Kind is TalkKind.Fight or TalkKind.Boss;
        }

        Bring(talk.Brought);
        PutAfar(talk.Afar, Middle().Y);
        _set?.Prepare(_actors);
        PlanOpening(talk);
        TellHooks(talk.Id);
        State = CutsceneState.Playing;
    }

    /// <summary>The player is to do something: the scene goes on when he has.</summary>
    private void Rest()
    {
        if (IsOn)
        {
            State = CutsceneState.Paused;
            Clear();
        }
    }

    private void MakeRoom(PlayerManager player)
    {
        Vector3 free = player.IsSitting ? player.Transform.Position : _elbowroom.Near(player.Transform.Position, player.Transform);
        if (free != player.Transform.Position)
        {
            player.Teleport(free, player.Transform.Rotation);
        }
    }

    /// <summary>Whoever came only for the talk may really stand a few steps away, and have more to say: he doesn't turn his back on him.</summary>
    private bool TurnsToReal(string[] guests, PlayerManager player)
    {
        const float Steps = 6f;
        if (guests.Length == 0 || player.IsSitting || player.IsRiding)
        {
            return false;
        }

        var figures = new List<PersonFigure>();
        World.FindAll(figures);
        Vector3 here = player.Transform.Position;
        PersonFigure? real = figures.Where(figure => figure.IsActiveAndEnabled && guests.Contains(figure.Person) && figure.GetAbove<PlayerManager>(true) == null).MinBy(figure => Vector3.Distance(figure.Transform.Position, here));
        Vector3 way = real == null ? Vector3.Zero : Maths.Level(real.Transform.Position - here);
        if (way.Length() is < 0.3f or > Steps)
        {
            return false;
        }

        player.Teleport(here, Maths.Turn(Maths.Yaw(way)));
        return true;
    }

    private void End()
    {
        Clear();
        Cutscene? hooks = _hooks;
        _hooks = null;
        if (hooks.IsAlive())
        {
            hooks.OnCutsceneStopped();
        }

        State = CutsceneState.None;
    }

    private void Clear()
    {
        if (!IsOn)
        {
            return;
        }

        _tree = null;
        Picture = "";
        _camera.Object.SetActive(false);
        RisePlayer();
        World.Find<FigurantPool>()?.OpenAll();
        bool wasShown = ShowsPlayer;
        string[] guests = _actors.TrueForAll(actor => actor.IsDestroyed || actor.IsGuest || actor.Transform == _players.PlayerTransform) ? [.. _actors.Where(static actor => !actor.IsDestroyed && actor.IsGuest).Select(static actor => actor.Figure.Person)] : [];
        foreach (StageActor actor in _actors)
        {
            if (actor.IsDestroyed)
            {
                continue;
            }

            if (actor is { IsGuest: true } && !MayRemain(actor, wasShown))
            {
                actor.Object.Destroy();
            }
            else
            {
                actor.Destroy();
            }
        }

        List<PersonFigure> remaining = [.. _actors.Where(static actor => actor is { IsGuest: true, Object.IsDestroyed: false }).Select(static actor => actor.Figure)];
        _actors.Clear();
        _gone.Clear();
        LetEyesWander();
        foreach (Renderer hidden in _hidden)
        {
            if (!hidden.IsDestroyed)
            {
                hidden.Enabled = true;
            }
        }

        _hidden.Clear();
        Keep(remaining);
        if (wasShown && _players.PlayerManager is { } player)
        {
            // Those are back who stood where he stands now, and he sees whom he has talked to.
            MakeRoom(player);
            _makesRoomUntil = Time.Now + ComeBackWithin;
            player.LookAhead(!TurnsToReal(guests, player), true);
        }

        foreach (EffectEmitter aura in _auras)
        {
            if (!aura.IsDestroyed && aura.Object.IsActive)
            {
                aura.Play(false);
            }
        }

        _auras.Clear();
        _set?.Object.Destroy();
        _set = null;
        _brought?.Destroy();
        _afar?.Destroy();
        (_brought, _afar) = (null, null);
        (_talk, _view) = (null, null);
        if (Screen is { } screen)
        {
            screen.IsStaged = screen.IsTimed = false;
            screen.PlaceAnswers(null);
            (screen.SpeaksOnRight, screen.IsOnlyHeard) = (null, false);
            screen.Spoken = null;
        }
    }

    /// <summary>Whoever stood on the street like everybody else may be seen there when the talk is over. What a place had that was built for it goes with it, and so does whoever sat.</summary>
    private bool MayRemain(StageActor actor, bool isPlayerThere) => isPlayerThere && _set == null && !actor.IsSitting && actor.Figure.Presence > 0f
        && actor.Transform != _players.PlayerTransform && actor.Person != _players.PlayerManager?.character?.characterId
        && _players.PlayerTransform is { } player && Vector3.Distance(player.Position, actor.Transform.Position) is > LeastLeft and < MostLeft;

    private void Keep(List<PersonFigure> guests)
    {
        if (guests.Count == 0)
        {
            return;
        }

        var all = new List<PersonFigure>();
        World.FindAll(all);
        foreach (PersonFigure figure in guests)
        {
            if (Remains.IsReplaced(figure, all))
            {
                figure.Object.Destroy();
            }
            else
            {
                figure.Object.Add<Remains>().Figure = figure;
            }
        }
    }

    /// <summary>
    /// Whoever came for the talk isn't seen anywhere else at the same time. Opponents who wait for their fight would stand
    /// half behind those who speak for them, and friends who came along before their faces; in a fight everybody sees his own.
    /// Nor does anybody wait between them for somebody to train with, or the player look on where only we do.
    /// </summary>
    private void HideDoubles()
    {
        var figures = new List<PersonFigure>();
        World.FindAll(figures);
        bool isScene = _talk?.Kind == TalkKind.Scene, hasGuests = isScene && _actors.Exists(static actor => actor.IsGuest);
        foreach (PersonFigure figure in figures)
        {
            bool isDouble = (_set != null && Vector3.Distance(figure.Transform.Position, _set.Transform.Position) < _set.emptyWithin) || _actors.Exists(actor => actor.IsGuest && actor.Figure.Person == figure.Person) || (hasGuests && figure.GetAbove<EnemyAI>(true) != null)
                || (_talk?.Kind == TalkKind.Boss && figure.GetAbove<AllyAI>(true) != null)
                || (isScene && (figure.GetAbove<AllyAI>(true) != null || figure.GetAbove<SparringPartner>(true) != null || figure.GetAbove<PlayerManager>(true) != null || _actors.Exists(actor => Vector3.Distance(actor.Transform.Position, figure.Transform.Position) < AtElbow)));
            if (!isDouble || _actors.Exists(actor => actor.Figure == figure) || (_set != null && figure.GetAbove<StageSet>(true) == _set))
            {
                continue;
            }

            HidePerson(figure.Object);
        }
    }

    /// <summary>Who talks at his own shop has sent his help away. The hour may change in the middle of a scene, and bring another one.</summary>
    private void HideHelp()
    {
        _counters.Clear();
        World.FindAll(_counters);
        foreach (ShopCounter counter in _counters)
        {
            if (counter.Keeper is { } help && help.GetBelow<PersonFigure>() is { } figure && !_actors.Exists(actor => actor.Figure == figure)
                && _actors.Exists(actor => counter.title.Contains(actor.Person, StringComparison.OrdinalIgnoreCase)))
            {
                HidePerson(help);
            }
        }
    }

    /// <summary>What the set has brought itself doesn't stand there twice.</summary>
    private void HideReplaced()
    {
        if (_set is not { insteadOf.Count: > 0 } set)
        {
            return;
        }

        _things.Clear();
        World.FindAll(_things);
        foreach (MeshRenderer thing in _things)
        {
            if (thing.Enabled && set.insteadOf.Contains(thing.Mesh) && Vector3.Distance(thing.Transform.Position, set.Transform.Position) < set.emptyWithin && thing.GetAbove<StageSet>(true) != set)
            {
                thing.Enabled = false;
                _hidden.Add(thing);
            }
        }
    }

    private void HidePerson(SceneObject person)
    {
        _parts.Clear();
        person.GetAllBelow(_parts);
        foreach (Renderer part in _parts.Where(static part => part.Enabled))
        {
            part.Enabled = false;
            _hidden.Add(part);
        }
    }

    private void HideAuras(Vector3 player)
    {
        World.FindAll(_auras);
        _auras.RemoveAll(aura => !aura.IsPlaying || aura.Get<PooledHitEffect>() is not { isPersistent: true } || Maths.Level(aura.Transform.Position - player).Length() > Aura);
        _auras.ForEach(static aura => aura.Stop(true, false));
    }

    private StageActor? ActorOf(string person) => _actors.Find(actor => actor.Person == person && !actor.IsDestroyed);
}
