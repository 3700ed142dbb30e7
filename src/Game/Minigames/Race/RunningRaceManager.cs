using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Cameras;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters;
using Corvane.Game.Fighters.Allies;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Save.Settings;
using Corvane.Game.Talk.Voices;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Minigames.Race;

/// <summary>
/// A race over a straight course, against one opponent. It runs from the countdown until the player has read the result; then he
/// has his own legs back, whatever happened.
/// </summary>
public sealed class RunningRaceManager : Component
{
    /// <summary>The rules of a race that a quest's step wants lie here, under the step's id, or under the quest's and the step's: S12_race.</summary>
    public const string RulesFolder = "minigames/races/";

    private const string Controls = "Race", Prefix = "[RunningRaceManager]";
    private const float CameraSpeed = 5f, SteepestStep = 3f;

    /// <summary>Where friends stand and cheer.</summary>
    private const float TrackRoom = 2.4f, AheadOfLine = 2f, FriendsApart = 0.9f;

    /// <summary>No passer-by comes this near to the course, nor between the start and whoever films it.</summary>
    private const float CourseRoom = 2.2f, FilmedFrom = 5.5f;

    /// <summary>At which share of the way something is remarked on.</summary>
    private static readonly (float At, string Moment)[] s_remarks = [(0.1f, "left"), (0.22f, "beside"), (0.26f, "right"), (0.36f, "lap1"), (0.52f, "middle"), (0.8f, "last_lap")];

    [MustBeSet] public RunningRaceSO? raceConfig;

    /// <summary>The screen, which is made with the course.</summary>
    public Template? raceScreen;
    public RunningRaceUI? raceUI;
    public Transform? playerStartPosition;
    public Transform? aiStartPosition;
    public VirtualCamera? raceCamera;
    public VirtualCamera? sideCamera;
    public Transform? finish;

    [Inject] private IPlayerService _players = null!;
    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private UserInterface _interface = null!;
    [Inject] private DialogueNotices _notices = null!;
    [Inject] private GameCalls _calls = null!;
    [Inject] private EnemyAIManager _enemies = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private SettingManager _settings = null!;

    private double _nextHeldStep;

    /// <summary>What is seen of the player himself: meanwhile his runner stands for him.</summary>
    private readonly List<Renderer> _hidden = [];
    private readonly List<AllyAI> _watching = [];

    private RunningRaceSO? _rules;
    private VirtualCamera? _camera;
    private RaceAIController? _ai;
    private Routine? _race;
    private bool _hasPlayerWon, _wasAhead;
    private double _startedAt;
    private int _remarks;

    public event Action? OnRaceStarted;

    /// <summary>Tells who won, and in how many seconds.</summary>
    public event Action<string, float>? OnRaceFinished;

    public bool IsRaceInProgress { get; private set; }

    public RaceRunner? PlayerRunner { get; private set; }

    public RaceRunner? AIRunner { get; private set; }

    /// <summary>What kind of race it is: the one that a quest wants, or plain running.</summary>
    public RunningRaceSO? Rules => _rules ?? raceConfig;

    [Callable]
    public void StartRace()
    {
        if (!IsRaceInProgress && IsActiveAndEnabled)
        {
            IsRaceInProgress = true;
            _race = Run(Race());
        }
    }

    /// <summary>A stroke with whichever foot is next.</summary>
    public void OnPlayerTap()
    {
        if (IsRaceInProgress)
        {
            PlayerRunner?.OnTap();
        }
    }

    /// <summary>A stroke with one foot, where left and right take turns.</summary>
    public void OnPlayerTap(bool isRight)
    {
        if (IsRaceInProgress)
        {
            PlayerRunner?.OnTap(isRight);
        }
    }

    /// <summary>Closes the race. A win counts now, once.</summary>
    public void EndRace()
    {
        if (!IsRaceInProgress)
        {
            return;
        }

        IsRaceInProgress = false;
        _race?.Stop();
        _game.PopInteractionLock(Controls);
        if (_hasPlayerWon)
        {
            _hasPlayerWon = false;
            StayAtFinish();
            _quests.OnRunningRaceWon();
            _calls.Say("after_race");
        }

        if (_camera.IsAlive())
        {
            _camera.Get<RaceCameraFollow>()?.StopFollowing();
            _camera.Object.SetActive(false);
        }

        Remove(PlayerRunner);
        Remove(AIRunner);
        (PlayerRunner, AIRunner, _ai) = (null, null, null);
        foreach (Renderer part in _hidden)
        {
            if (part.IsAlive())
            {
                part.Enabled = true;
            }
        }

        _hidden.Clear();
        _watching.ForEach(static friend => friend.EnableFollowPlayer());
        _watching.Clear();
        World.Find<FigurantPool>()?.OpenAll();
        _interface.Actions.Use(null);
        _players.SetPlayerControl(true);
        _uiRegistry.ShowPlayerHUD(true);
        if (raceUI.IsAlive())
        {
            raceUI.HideRaceUI();
        }
    }

    protected override void OnStart()
    {
        Transform.Position = Host.Physics.OnGround(Transform.Position, SteepestStep, 1 << Layers.Default);
        PlaceFinish();
        if (raceUI == null && raceScreen != null)
        {
            SceneObject screen = World.Copy(raceScreen);
            World.MoveToScene(screen, Object.Scene);
            raceUI = screen.Get<RunningRaceUI>();
            raceUI!.raceManager = this;
        }
    }

    protected override void OnDisable() => EndRace();

    protected override void OnFrame()
    {
        // Before the result there is nothing to press but this.
        if (IsRaceInProgress && _interface.TopScreen == null && _interface.Actions[Controls]["Pause"].WasPressed)
        {
            EndRace();
        }
        else if (IsRaceInProgress && Rules is { takesTurns: true })
        {
            if (_interface.Actions[Controls]["Left"].WasPressed)
            {
                OnPlayerTap(false);
            }

            if (_interface.Actions[Controls]["Right"].WasPressed)
            {
                OnPlayerTap(true);
            }
        }
        else if (IsRaceInProgress && (_interface.Actions[Controls]["Step"].WasPressed || StepsByHolding()))
        {
            raceUI?.OnTapButtonClicked();
        }
    }

    /// <summary>Whoever can't tap quickly holds the key, and runs like an ordinary runner.</summary>
    private bool StepsByHolding()
    {
        if (!_settings.HoldsInsteadOfTapping || !_interface.Actions[Controls]["Step"].IsDown || Time.Now < _nextHeldStep)
        {
            return false;
        }

        _nextHeldStep = Time.Now + (Rules!.aiMinTapInterval + Rules.aiMaxTapInterval) * 0.5f;
        return true;
    }

    private IEnumerator Race()
    {
        _hasPlayerWon = false;

        // Whoever talked him into it finishes his sentence first.
        yield return Wait.Until(() => _notices.Running == null);
        _players.SetPlayerControl(false);

        // Whoever hops past a stall doesn't want to buy anything.
        _game.PushInteractionLock(Controls);
        yield return null;
        _uiRegistry.ShowPlayerHUD(false);
        _rules = _quests.OpenObjectives(ObjectiveType.WinRunningRace, _time.CurrentTimeOfDay)
            .SelectMany(static step => new[] { $"{RulesFolder}{step.Quest.questId}_{step.Objective.objectiveId}", RulesFolder + step.Objective.objectiveId })
            .Where(Host.Assets.Has<RunningRaceSO>).Select(Host.Assets.Get<RunningRaceSO>).FirstOrDefault();
        if (!SpawnRunners())
        {
            EndRace();
            yield break;
        }

        SendFriendsAside();
        ClearCourse();
        _interface.Actions.Use(Controls);
        _camera = Rules!.isSeenFromTheSide ? sideCamera ?? raceCamera : raceCamera;
        if (_camera != null)
        {
            _camera.Object.SetActive(true);
            (_camera.Get<RaceCameraFollow>() ?? _camera.Object.Add<RaceCameraFollow>()).StartFollowing(PlayerRunner!.Transform, CameraSpeed);
        }

        if (raceUI != null)
        {
            raceUI.ShowRaceUI();
            yield return Run(raceUI.PlayCountdown(Rules!.countdownTime));
        }
        else
        {
            yield return Wait.Seconds(Rules!.countdownTime);
        }

        _startedAt = Time.Now;
        PlayerRunner!.OnFall += () => _calls.Say("falls");
        PlayerRunner.StartRunning();
        AIRunner!.StartRunning();
        _ai!.StartAI(Time.Now);
        (_remarks, _wasAhead) = (0, true);
        _calls.Begin(ObjectiveType.WinRunningRace);
        OnRaceStarted?.Invoke();
        raceUI?.EnableTapButton(true);
        raceUI?.ShowGoText();
        while (!PlayerRunner.IsFinished && !AIRunner.IsFinished)
        {
            Remark(PlayerRunner.Progress, PlayerRunner.DistanceTraveled >= AIRunner.DistanceTraveled);
            yield return null;
        }

        float seconds = (float)(Time.Now - _startedAt);
        string winner = !AIRunner.IsFinished ? "Player" : PlayerRunner.IsFinished ? "Draw" : "AI";
        _hasPlayerWon = winner == "Player";
        PlayerRunner.StopRunning();
        AIRunner.StopRunning();
        _ai.StopAI();
        yield return Wait.Seconds(1f);
        _calls.Say(_hasPlayerWon ? "won" : "lost");
        raceUI?.EnableTapButton(false);
        _interface.Actions.Use(null);
        raceUI?.ShowResult(_hasPlayerWon, seconds);
        OnRaceFinished?.Invoke(winner, seconds);
        if (raceUI == null)
        {
            EndRace();
        }
    }

    private void Remark(float progress, bool isAhead)
    {
        if (_remarks < s_remarks.Length && progress >= s_remarks[_remarks].At)
        {
            _calls.Say(s_remarks[_remarks++].Moment);
        }

        if (isAhead != _wasAhead)
        {
            _wasAhead = isAhead;
            _calls.Say(isAhead ? "overtaken" : "overtakes");
        }
    }

    /// <returns>False, and says why, where somebody has no body or no place.</returns>
    private bool SpawnRunners()
    {
        PlayerRunner = Spawn(Rules?.playerRunnerPrefab, playerStartPosition, "RaceRunner_Player");
        AIRunner = Spawn(Rules?.aiRunnerPrefab, aiStartPosition, "RaceRunner_AI");
        if (PlayerRunner == null || AIRunner == null)
        {
            return false;
        }

        if (_players.PlayerManager is { } player && player.Object.GetBelow<PersonFigure>() is { } own && PlayerRunner.Object.GetBelow<PersonFigure>() is { } figure)
        {
            figure.Person = own.Person;
            player.Object.GetAllBelow(_hidden);
            _hidden.RemoveAll(static part => !part.Enabled);
            _hidden.ForEach(static part => part.Enabled = false);
        }

        PlaceFinish();
        _ai = AIRunner.Get<RaceAIController>() ?? AIRunner.Object.Add<RaceAIController>();
        PlayerRunner.Initialize(Rules!);
        AIRunner.Initialize(Rules!);
        _ai.Initialize(AIRunner, Rules!);
        return true;
    }

    /// <summary>Whoever has won is where he has run to. The others stand at the line again, for the next race.</summary>
    private void StayAtFinish()
    {
        if (PlayerRunner is { } runner && _players.PlayerManager is { } player)
        {
            player.Teleport(runner.Transform.Position, runner.Transform.Rotation);
        }
    }

    private void PlaceFinish()
    {
        if (finish != null && Rules is { } rules)
        {
            finish.LocalPosition = new Vector3(0f, 0f, rules.raceDistance);
            finish.Position = Host.Physics.OnGround(finish.Position, SteepestStep, 1 << Layers.Default);
        }
    }

    /// <summary>Friends watch from beside the track, ahead of the line: behind it they fill the picture.</summary>
    private void SendFriendsAside()
    {
        Transform start = playerStartPosition!;
        Vector3 aside = Maths.Normalize(Maths.Level(start.Position - aiStartPosition!.Position));
        foreach (BaseCharacterAI fighter in _enemies.GetActiveAllies())
        {
            if (fighter is AllyAI { ShouldFollowPlayer: true } friend)
            {
                Vector3 place = start.Position + aside * TrackRoom + start.Forward * (AheadOfLine + (FriendsApart * _watching.Count));
                friend.WaitHere();
                friend.PutAt(place, Maths.Yaw(start.Position - place));
                _watching.Add(friend);
            }
        }
    }

    /// <summary>Passers-by wait beside the course until the race is over.</summary>
    private void ClearCourse()
    {
        if (World.Find<FigurantPool>() is not { } people)
        {
            return;
        }

        for (float way = -FilmedFrom; way <= Rules!.raceDistance + CourseRoom; way += CourseRoom)
        {
            people.Close(Transform.Position + Transform.Forward * way, CourseRoom);
        }

        people.ClearClosed(Transform.Position, -Transform.Forward);
    }

    private RaceRunner? Spawn(Template? body, Transform? start, string name)
    {
        if (body == null || start == null)
        {
            Log.Error($"{Prefix} {name} has no template or no place to start.");
            return null;
        }

        SceneObject runner = World.Copy(body, Transform, start.Position, start.Rotation);
        runner.Name = name;
        return runner.Get<RaceRunner>() ?? runner.Add<RaceRunner>();
    }

    private static void Remove(RaceRunner? runner)
    {
        if (runner.IsAlive())
        {
            runner.Object.Destroy();
        }
    }
}
