using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Engine.Interface;
using Corvane.Engine.Sound;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Economy;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Save;
using Corvane.Game.Town;

namespace Corvane.Game.Minigames.Ring;

/// <summary>
/// A visit to the ring: one match, or a tournament against one after the other. Who wins two rounds wins the match; a round ends
/// with a knockout, or with the clock, and then the stronger one has it. Whatever the visit takes from the player it gives back,
/// by whichever way it ends.
/// </summary>
public sealed partial class BoxingArenaController : Component
{
    public const string BoxersFolder = "minigames/boxers/";

    private const string PauseSource = "Boxing", Ring = "minigames/ring";

    /// <summary>Metres from the middle at the bell.</summary>
    private const float FromMiddle = 1.2f;

    /// <summary>The tournament, in its order.</summary>
    public List<Template> opponentTemplates = [];

    /// <summary>Who watches a tournament.</summary>
    public RingCrowd? crowd;

    /// <summary>All who take on a single match, from the easiest; each opens the next.</summary>
    public List<string> boxers = [];

    [MustBeSet] public Template? playerTemplate;
    [MustBeSet] public Template? hudTemplate;

    /// <summary>What the player wears in the ring, part by part, beside his own hair.</summary>
    public List<string> clothes = [];
    [MustBeSet] public BoxingCameraRig? cameraRig;
    public float roundTime = 120f;
    public int roundsToWin = 2;
    public float announceDelay = 1.8f;
    public float endRoundDelay = 2f;
    public string bellSfx = "BoxingBell";
    public string crowdSfx = "Cheer";
    public string crowdLoseSfx = "Booing";
    public MotionClip? celebrationClip;

    /// <summary>How whoever has lost stands beside him.</summary>
    public MotionClip? beatenClip;
    public float celebrationTime = 3f;
    public int championGold = 1000;

    /// <summary>What the title is worth besides, in per cent of a level.</summary>
    public float championXpPercent = 6f;

    [Inject] private MinigameHold _hold = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private UserInterface _interface = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private MoneyManager _money = null!;
    [Inject] private Purses _purses = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private QuestManager _quests = null!;

    private readonly List<Renderer> _hidden = [];
    private SoundListener? _ears;
    private BoxingHud? _hud;
    private Template? _singleOpponent;
    private Action<bool>? _onFinished;
    private Routine? _match;
    private int _index, _round, _playerWins, _enemyWins;
    private float _timeLeft;
    private bool _isSingle, _hasWon, _hasWonRound;

    /// <summary>Whether somebody boxes here.</summary>
    public bool IsActiveVisit { get; private set; }

    /// <summary>Whether a round is being fought just now.</summary>
    public bool IsRoundActive { get; private set; }

    public BoxingFighter? PlayerFighter { get; private set; }

    public BoxingFighter? Enemy { get; private set; }

    public BoxingPlayerController? PlayerController => PlayerFighter?.Get<BoxingPlayerController>();

    public int Round => _round;

    public (int Player, int Enemy) Wins => (_playerWins, _enemyWins);

    /// <summary>Whom a quest wants to see in a single match: the boxer that is named after it. Nothing where anybody will do.</summary>
    public Template? Awaited => OwnOfQuest(ObjectiveType.WinBoxing);

    private bool IsChampion => _hasWon && !_isSingle;

    /// <summary>Where a quest has sent somebody of its own, it also has a prize of its own.</summary>
    private bool HasOwnPrize => _onFinished == null && BoxerOfQuest == null;

    /// <summary>A quest that wants the title may send somebody of its own into the last match: the boxer that is named after it.</summary>
    private Template? BoxerOfQuest => OwnOfQuest(ObjectiveType.WinBoxingTournament);

    private Vector3 Start => Transform.Position - Vector3.UnitX * FromMiddle;

    private Vector3 OpponentStart => Transform.Position + Vector3.UnitX * FromMiddle;

    /// <summary>Adds the ring of a room, between its two corners.</summary>
    public static BoxingArenaController Place(Scene scene, RoomPlaces places)
    {
        Vector3 middle = (places.corners[0].position + places.corners[1].position) * 0.5f;
        SceneObject ring = scene.World.Copy(scene.World.Host.Assets.Get<Template>(Ring)!, null, middle, Quaternion.Identity);
        scene.World.MoveToScene(ring, scene);
        return ring.Get<BoxingArenaController>()!;
    }

    /// <summary>A tournament for its own sake, with a purse.</summary>
    public void Enter()
    {
        if (!IsActiveVisit)
        {
            Begin(null, false, null);
        }
    }

    public void EnterSingle(Template? opponent, Action<bool>? onFinished)
    {
        if (IsActiveVisit || opponent == null)
        {
            onFinished?.Invoke(false);
            return;
        }

        Begin(opponent, true, onFinished);
    }

    public void EnterTournament(Action<bool>? onFinished)
    {
        if (IsActiveVisit)
        {
            onFinished?.Invoke(false);
            return;
        }

        Begin(null, false, onFinished);
    }

    /// <summary>Steps out of the ring. Whoever has won the title takes it along, and needn't wait for the end of the cheers.</summary>
    public void Leave()
    {
        (bool isChampion, bool isOwn) = (IsChampion, HasOwnPrize);
        if (isChampion)
        {
            _quests.OnBoxingTournamentWon();
        }

        Exit();
        if (isChampion && isOwn)
        {
            PayChampion();
        }
    }

    /// <summary>Ends the visit, wherever it stands.</summary>
    public void Exit()
    {
        if (!IsActiveVisit)
        {
            return;
        }

        IsActiveVisit = IsRoundActive = false;
        _match?.Stop();
        Remove(PlayerFighter);
        Remove(Enemy);
        (PlayerFighter, Enemy) = (null, null);
        if (_hud.IsAlive())
        {
            _hud.Object.Destroy();
        }

        _hud = null;
        if (_ears.IsAlive())
        {
            _ears.Enabled = false;
        }

        if (cameraRig.IsAlive())
        {
            cameraRig.Object.SetActive(false);
        }

        if (crowd.IsAlive())
        {
            crowd.Object.SetActive(false);
        }

        foreach (Renderer part in _hidden)
        {
            if (part.IsAlive())
            {
                part.Enabled = true;
            }
        }

        _hidden.Clear();
        _hold.GiveBack(this, PauseSource);
        _audio.PlayMusic(_game.CurrentScene?.sceneBGM);
        (Action<bool>? told, bool hasWon) = (_onFinished, _hasWon);
        (_onFinished, _singleOpponent, _hasWon) = (null, null, false);
        told?.Invoke(hasWon);
    }

    protected override void OnDisable() => Exit();

    protected override void OnFrame()
    {
        if (IsActiveVisit && _interface.TopScreen == null && _interface.Actions[BoxingPlayerController.Controls]["Pause"].WasPressed)
        {
            Leave();
        }
    }

    private static void Remove(BoxingFighter? fighter)
    {
        if (fighter.IsAlive())
        {
            fighter.Object.Destroy();
        }
    }

    private void Begin(Template? opponent, bool isSingle, Action<bool>? onFinished)
    {
        (IsActiveVisit, _isSingle, _singleOpponent, _onFinished, _hasWon) = (true, isSingle, opponent, onFinished, false);
        _index = !isSingle && BoxerOfQuest != null ? _saves.GetIntValue(ReachedKey) : 0;
        _hold.Take(this, PauseSource);
        _interface.Actions.Use(BoxingPlayerController.Controls);
        cameraRig!.Object.SetActive(true);
        crowd?.Object.SetActive(!isSingle);
        _ears ??= World.Create("BoxingAudioListener", Transform).Add<SoundListener>();
        _ears.Transform.LocalPosition = Vector3.UnitY * 1.4f;
        _ears.Enabled = true;
        PlayerFighter = Spawn(playerTemplate!, Start, 90f);
        if (_players.PlayerManager is { } player)
        {
            Dress(player);
            player.Object.GetAllBelow(_hidden);
            _hidden.RemoveAll(static part => !part.Enabled);
            _hidden.ForEach(static part => part.Enabled = false);
        }

        PlayerController!.ringCenter = Transform.Position;
        SceneObject hud = World.Copy(hudTemplate!);
        World.MoveToScene(hud, Object.Scene);
        _hud = hud.Get<BoxingHud>()!;
        Listen(PlayerFighter);
        PlayerFighter.OnStaminaFail += TellTired;
        if (SpawnOpponent())
        {
            _match = Run(Visit());
        }
        else
        {
            Exit();
        }
    }

    /// <summary>He boxes in his own head and hair, but in gloves.</summary>
    private void Dress(PlayerManager player)
    {
        if (player.Object.GetBelow<PersonFigure>() is not { } own || PlayerFighter!.Object.Get<PersonFigure>() is not { } figure)
        {
            return;
        }

        figure.Person = own.Person;
        if (clothes.Count == 0 || !Host.Assets.Has<PersonModel>($"parts/{own.Person}-{clothes[0]}"))
        {
            return;
        }

        List<SkinnedRenderer> worn = [];
        player.Object.GetAllBelow(worn);
        string hair = worn.Find(static part => part.Mesh.StartsWith("hair-", StringComparison.Ordinal))?.Mesh ?? "hair-own";
        foreach (string part in clothes.Append(hair))
        {
            World.Create(part, figure.Transform).Add<SkinnedRenderer>().Mesh = part;
        }
    }

    /// <returns>False, and says why, when there is nobody to box with.</returns>
    private bool SpawnOpponent()
    {
        Remove(Enemy);
        Template? template = _isSingle ? _singleOpponent : _index >= opponentTemplates.Count - 1 && BoxerOfQuest is { } own ? own : opponentTemplates.ElementAtOrDefault(_index);
        if (template == null)
        {
            Log.Error("[BoxingArena] The opponent has no template.");
            Enemy = null;
            return false;
        }

        Enemy = Spawn(template, OpponentStart, 270f);
        HideDouble(Enemy);
        if (IsForQuest)
        {
            Enemy.Get<BoxingEnemyAI>()?.GoEasy(_saves.GetIntValue(LostKey));
        }

        (PlayerFighter!.Opponent, Enemy.Opponent) = (Enemy, PlayerFighter);
        Listen(Enemy);
        _hud!.ShowFighters(PlayerFighter, Enemy);
        SetFightersEnabled(false);
        return true;
    }

    /// <summary>The boxer that is named after a quest with such a step.</summary>
    private Template? OwnOfQuest(ObjectiveType wanted)
    {
        string? quest = _quests.OpenObjectives(wanted, _time.CurrentTimeOfDay).Select(static step => BoxersFolder + step.Quest.questId).FirstOrDefault(Host.Assets.Has<Template>);
        return quest == null ? null : Host.Assets.Get<Template>(quest);
    }

    /// <summary>Whoever boxes doesn't stand beside the ring as well.</summary>
    private void HideDouble(BoxingFighter boxer)
    {
        List<PersonFigure> everybody = [];
        World.FindAll(everybody);
        foreach (PersonFigure other in everybody)
        {
            if ((other.Person == boxer.portrait || other.Person == boxer.Object.Get<PersonFigure>()?.Person) && other.Object.Root != boxer.Object.Root)
            {
                List<Renderer> parts = [];
                other.Object.GetAllBelow(parts);
                parts.RemoveAll(static part => !part.Enabled);
                parts.ForEach(static part => part.Enabled = false);
                _hidden.AddRange(parts);
            }
        }
    }

    private BoxingFighter Spawn(Template template, Vector3 place, float yaw) => World.Copy(template, Transform, place, Maths.Turn(yaw)).Get<BoxingFighter>()!;

    private void SetFightersEnabled(bool enabled)
    {
        PlayerController?.Enabled = enabled;
        Enemy?.Get<BoxingEnemyAI>()?.Enabled = enabled;
    }
}
