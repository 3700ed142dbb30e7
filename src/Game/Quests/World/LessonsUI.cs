using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Kit;
using Corvane.Game.Kit.Tutorial;
using Corvane.Game.Player;
using Corvane.Game.Save;

namespace Corvane.Game.Quests.World;

/// <summary>
/// Names a key at the moment somebody could use it and hasn't found it, one at a time, until he has done it once. The two
/// things that no key prompt explains, the kite on the map and the phone, are shown by the spotlight.
/// </summary>
public sealed class LessonsUI : Component
{
    private const float FadeSeconds = 0.25f, StepsToWalk = 3f, DegreesToLook = 50f;

    /// <summary>So long nothing is said: most find it by themselves. Whoever has read it so long has been told.</summary>
    private const float Patience = 2f, LongestHint = 14f, BetweenLessons = 1f;

    /// <summary>Between two screens of a story is no time for explanations.</summary>
    private const float Calm = 1f;
    private const double SecondsBetweenLooks = 0.25;

    /// <summary>As long as so little of it is seen it may jump.</summary>
    private const float JustShown = 0.1f;

    /// <summary>What a violet sign says is read to the end, and gone before the next red one.</summary>
    private const double VioletStays = 2.0;

    private static readonly string[] s_ids = ["walk", "look", "hit", "guard", "parry", "dodge", "violet", "jump", "slow", "scrub", "throw", "bow", "deepbow", "quiet", "still", "seen", "heard", "dip", "push", "shine"];
    private static readonly string[] s_keys = [.. s_ids.Select(static id => "LESSON_" + id.ToUpperInvariant())];

    public Group? panel;
    public Label? text;

    /// <summary>The kite on the small map, once the way leads through the town.</summary>
    public UITutorialTrigger? map;
    public string mapQuestId = "";
    public string mapObjectiveId = "";

    /// <summary>The phone, once there is one.</summary>
    public UITutorialTrigger? phone;

    [Inject] private UserInterface _interface = null!;
    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private DialogueNotices _notices = null!;
    [Inject] private EnemyAIManager _enemies = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private TestSwitches _switches = null!;
    [Inject] private AudioManager _audio = null!;

    private readonly bool[] _isKnown = new bool[s_ids.Length];
    private readonly float[] _shown = new float[s_ids.Length];
    private PlayerManager? _player;
    private DayTransitionUI? _banner;
    private Vector3 _at;
    private float _walked, _turned, _waited, _calm, _health;
    private double _looked, _violetUntil;
    private int _lesson = -1, _insists = -1;
    private (int Done, int Needed) _count, _written;
    private string _ticked = "";
    private bool _isHurt, _isBossThere;

    private enum Lesson
    {
        Walk,
        Look,
        Hit,
        Guard,
        Parry,
        Dodge,

        /// <summary>A sign that says: no guard helps. The first one is explained at once.</summary>
        Violet,

        /// <summary>Only where somebody asks for it.</summary>
        Jump,
    }

    /// <summary>What is explained at the moment: "guard", or nothing.</summary>
    public string Shown => _lesson < 0 ? "" : s_ids[_lesson];

    /// <summary>Shows one of the keys until it is taken back, whoever knows it already.</summary>
    /// <param name="lesson">"guard", or nothing.</param>
    /// <param name="done">How often he has done it by now: that is heard, and stands beside it.</param>
    /// <param name="needed">How often he has to; a tick says that he has.</param>
    /// <param name="ticked">What there is to do, each ticked by itself, instead of a number.</param>
    public void Insist(string lesson, int done = 0, int needed = 0, string ticked = "")
    {
        (_insists, _count, _ticked) = (Array.IndexOf(s_ids, lesson), (done, needed), ticked);
        if (done > 0)
        {
            _audio.PlaySFX(done < needed ? "ScoreCount" : "ObjectiveReveal");
        }
    }

    protected override void OnWake()
    {
        if (panel != null)
        {
            panel.Alpha = 0f;
        }

        _saves.OnReloadFromSave += Remember;
    }

    protected override void OnDestroy() => _saves.OnReloadFromSave -= Remember;

    protected override void OnFrame()
    {
        if (_players.PlayerManager is not { Stats: { } stats } player || _game.IsLoading || _game.IsInteractionLocked || !_notices.MayTellNews || _interface.TopScreen != null || _interface.Actions.IsTouchForced
            || _fights.IsInCombatIntro || _switches.AreTutorialsOff || _uiRegistry.GetTutorialController() is not { IsSilent: false })
        {
            Show(-1);
            _waited = _calm = 0f;
            return;
        }

        if (player != _player)
        {
            (_player, _at, _health) = (player, player.Transform.Position, stats.CurrentHealth);
            Remember();
        }

        _calm += Time.FrameTime;
        Watch(player, stats);
        if (_insists >= 0)
        {
            Show(_insists);

            // Between two of them there is a moment without any.
            _waited = -BetweenLessons;
            return;
        }

        int next = Next();
        _waited = next < 0 ? 0f : _waited + Time.FrameTime;
        Show(_waited > Patience || next is (int)Lesson.Dodge or (int)Lesson.Violet ? next : -1);
        if (_lesson >= 0 && (_shown[_lesson] += Time.FrameTime) > LongestHint)
        {
            Learn((Lesson)_lesson);
        }

        if (Time.Now - _looked > SecondsBetweenLooks)
        {
            _looked = Time.Now;
            _isBossThere = _fights.IsCombatModeEnabled && IsBossFighting();
            _banner ??= World.Find<DayTransitionUI>();
            if (_banner is { IsShown: true })
            {
                // First the title, then the explanation.
                _calm = 0f;
            }
            else if (_calm > Calm)
            {
                ShowMapAndPhone();
            }
        }
    }

    /// <summary>What he does he has learnt, told or not.</summary>
    private void Watch(PlayerManager player, IPlayerStats stats)
    {
        ActionMap actions = _interface.Actions[Actions.Player];
        _walked += MathF.Min(1f, Maths.Level(player.Transform.Position - _at).Length());
        _at = player.Transform.Position;
        _turned += MathF.Abs(actions["Look"].Value.X);
        LearnIf(Lesson.Walk, _walked > StepsToWalk);
        LearnIf(Lesson.Look, _turned > DegreesToLook);
        if (!_fights.IsCombatModeEnabled)
        {
            _isHurt = false;
            _health = stats.CurrentHealth;
            return;
        }

        _isHurt |= stats.CurrentHealth < _health;
        _health = stats.CurrentHealth;
        LearnIf(Lesson.Hit, player.Combat is { CurrentState: PlayerState.Attacking });
        LearnIf(Lesson.Guard, player.Get<PlayerGuard>() is { IsGuarding: true });
        LearnIf(Lesson.Parry, player.Get<PlayerCombat>() is { IsParryCounterAttacking: true });
        LearnIf(Lesson.Dodge, player.Dodge is { IsDodging: true });
        if (!Knows(Lesson.Violet))
        {
            bool isComing = IsNoGuardHelping();
            LearnIf(Lesson.Violet, isComing && _lesson == (int)Lesson.Violet && player.Dodge is { IsDodging: true });
            _violetUntil = isComing ? Time.Now + VioletStays : _violetUntil;
        }
    }

    private int Next()
    {
        if (!_fights.IsCombatModeEnabled)
        {
            return !Knows(Lesson.Walk) ? (int)Lesson.Walk : !Knows(Lesson.Look) ? (int)Lesson.Look : -1;
        }

        return Time.Now < _violetUntil && !Knows(Lesson.Violet) ? (int)Lesson.Violet
            : !Knows(Lesson.Hit) ? (int)Lesson.Hit
            : _isBossThere && !Knows(Lesson.Dodge) ? (int)Lesson.Dodge
            : !_isHurt || (Knows(Lesson.Guard) && Knows(Lesson.Parry)) ? -1
            : !Knows(Lesson.Guard) ? (int)Lesson.Guard
            : (int)Lesson.Parry;
    }

    /// <summary>Whether somebody comes with a violet sign.</summary>
    private bool IsNoGuardHelping()
    {
        IReadOnlyList<EnemyAI> enemies = _enemies.GetActiveEnemies();
        for (int i = 0; i < enemies.Count; i++)
        {
            if (enemies[i] is { IsDead: false, IsComing: true, ComesBeyondGuard: true })
            {
                return true;
            }
        }

        return false;
    }

    private bool Knows(Lesson lesson) => _isKnown[(int)lesson];

    private void LearnIf(Lesson lesson, bool hasDone)
    {
        if (hasDone && !Knows(lesson))
        {
            Learn(lesson);
        }
    }

    private void Learn(Lesson lesson)
    {
        _isKnown[(int)lesson] = true;
        _waited = 0f;
        _saves.SetTutorialCompleted(s_ids[(int)lesson]);
    }

    /// <summary>Every game has its own beginner.</summary>
    private void Remember()
    {
        (_walked, _turned) = (0f, 0f);
        for (int i = 0; i < s_ids.Length; i++)
        {
            _isKnown[i] = _saves.IsTutorialCompleted(s_ids[i]);
            _shown[i] = 0f;
        }
    }

    /// <summary>It lies beside the player's feet, on the side that has more room.</summary>
    protected override void OnLateFrame()
    {
        const float Feet = 70f, Rate = 6f;
        if (panel is not { Alpha: > 0f, Transform: Rectangle { Above.Size.X: var window } plate } || _player is not { Transform.Position: var feet })
        {
            return;
        }

        float off = _interface.ToScreen(feet).X - window * 0.5f, clear = plate.Width * 0.5f + Feet, wanted = MathF.Abs(off) < clear ? off - MathF.CopySign(clear, off) : 0f;
        plate.Offset = plate.Offset with { X = panel.Alpha < JustShown ? wanted : float.Lerp(wanted, plate.Offset.X, MathF.Exp(-Rate * Time.FrameTime)) };
    }

    private void Show(int lesson)
    {
        (int done, int needed) = lesson == _insists ? _count : default;
        if ((lesson == _lesson && (done, needed) == _written) || panel == null || text == null)
        {
            return;
        }

        (_lesson, _written) = (lesson, (done, needed));
        if (lesson >= 0)
        {
            string withMouse = s_keys[lesson] + "_MOUSE";
            bool hasMouse = _interface.Actions.Scheme == InputScheme.KeyboardMouse && Host.Texts.Has(withMouse, "Tutorial");
            bool isAnyBlow = lesson == (int)Lesson.Dodge && !_isBossThere;
            string whatToDo = Host.Texts.Get(hasMouse ? withMouse : isAnyBlow ? "LESSON_DODGE_ANY" : s_keys[lesson], "Tutorial");
            text.Text = needed == 0 ? whatToDo : _ticked.Length > 0 ? $"{whatToDo}   {_ticked}" : done < needed ? $"{whatToDo}  <color=#F6C344><b>{done}/{needed}</b></color>" : $"{whatToDo}  <color=#7ED957><sprite name=\"check\"></color>";
        }

        panel.FadeTo(lesson >= 0 ? 1f : 0f, FadeSeconds);
    }

    private bool IsBossFighting()
    {
        IReadOnlyList<EnemyAI> enemies = _enemies.GetActiveEnemies();
        for (int i = 0; i < enemies.Count; i++)
        {
            if (enemies[i].rank == EnemyRank.Boss && enemies[i].CanPerformCombatActions())
            {
                return true;
            }
        }

        return false;
    }

    private void ShowMapAndPhone()
    {
        if (_fights.IsCombatModeEnabled || _uiRegistry.GetTutorialController() is not { IsActive: false })
        {
            return;
        }

        if (_quests.GetQuest(mapQuestId) is { status: QuestStatus.Active } quest && quest.GetObjective(mapObjectiveId) is { isCompleted: false } step && quest.IsObjectiveActionable(step, TimeOfDay.Morning))
        {
            map?.TriggerTutorial();
        }

        phone?.TriggerTutorial();
    }
}
