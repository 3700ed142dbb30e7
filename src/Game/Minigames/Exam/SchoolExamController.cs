using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Engine.Sound;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Economy;
using Corvane.Game.Economy.Advertising;
using Corvane.Game.Kit;
using Corvane.Game.Kit.Decor;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Trackers;
using Corvane.Game.Save;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;

namespace Corvane.Game.Minigames.Exam;

/// <summary>
/// One question against the clock: the quicker the right answer, the better the mark. Then the bell rings, and half the day is
/// over. A quest may have a whole paper of its own.
/// The numbers that count are in <c>content/ui/exam.json</c>.
/// </summary>
public sealed class SchoolExamController : Component
{
    /// <summary>The buttons sleep until nobody still presses what he meant for the last page; the watch waits until the question and its answers could be read, at so much a letter.</summary>
    private const float AsleepSeconds = 0.5f, ReadingSeconds = 1.2f, ForLetter = 0.025f;

    /// <summary>Whoever has turned line after line of a talk presses the key for so long without having read what stands there now.</summary>
    private const double StillTurns = 3.0;

    /// <summary>After so many seconds a right answer is worth the least.</summary>
    private const float LongestThought = 60f;

    private static readonly Vector3 s_duck = new(0f, -12f, 0f);

    private static readonly (float Within, ExamGrade Grade)[] s_marks = [(10f, ExamGrade.SS), (20f, ExamGrade.S), (30f, ExamGrade.A), (LongestThought, ExamGrade.B)];

    public SceneObject? examPanel;
    public Label? examTypeText;
    public Label? questionGiverNameText;
    public Portrait? questionGiverIconImage;
    public Label? questionText;
    public Label? timerText;
    public ExamWatch? watch;

    /// <summary>What Bu Sari writes below, on the question and again beside the mark.</summary>
    public Label? inkText;
    public Label? resultInkText;
    public List<Button> answerButtons = [];
    public List<Label> answerTexts = [];
    public SceneObject? resultPanel;
    public Stamp? gradeText;
    public Label? resultMessageText;
    public Label? rewardText;
    public Button? closeButton;

    /// <summary>Pays the other half for an advertisement; where there are none, everything is paid at once.</summary>
    public Button? doubleButton;

    public ExamRewardConfig rewardSS, rewardS, rewardA, rewardB, rewardC, rewardF;

    /// <summary>What an experience weight of 100 stands for, in per cent of a level.</summary>
    public float xpPercentAtTopGrade = 2f;
    public float feedbackDelay = 1.5f;
    public string correctAnswerSfx = "Correct";
    public string wrongAnswerSfx = "Wrong";
    public string bellSfx = "SchoolBell";
    public string paperSfx = "PageTurn";

    /// <summary>Plays while the watch runs.</summary>
    public SoundClip? examMusic;

    [Inject] private Talks _talks = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private Screens _screens = null!;
    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private MoneyManager _money = null!;
    [Inject] private Purses _purses = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private ExamObjectiveTracker _examObjectiveTracker = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private UserInterface _interface = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private AdsManager _ads = null!;

    private ExamQuestion[] _paper = [];
    private int _number, _rights, _timed;
    private double _askedAt, _started, _thought, _marked;

    /// <summary>Whether he has looked at another answer than the first, or has seen that his key is meant for them now.</summary>
    private bool _hasLooked;
    private bool _isTimerRunning;

    /// <summary>Each answer's own key, and the one that was pressed while the answers still slept.</summary>
    private InputAction?[] _numbers = [];
    private int _kept = -1;
    private bool _isAppearing;
    private bool _isQuests, _isPaid;
    private float _experience, _paidShare;

    /// <summary>Somebody has answered: whether he was right, and the seconds it took.</summary>
    public event Action<bool, double>? OnAnswerSubmitted;

    /// <summary>The paper has its mark: with the seconds that an answer took, and what the mark pays.</summary>
    public event Action<ExamGrade, double, ExamRewardConfig>? OnExamComplete;

    /// <summary>What is asked now.</summary>
    public ExamQuestion? Question => _number < _paper.Length ? _paper[_number] : null;

    /// <summary>The mark of the paper, and the seconds that an answer took.</summary>
    public ExamGrade FinalGrade { get; private set; }

    public double AnswerTime { get; private set; }

    public static ExamGrade CalculateGrade(bool isCorrect, double seconds)
    {
        foreach ((float within, ExamGrade grade) in s_marks)
        {
            if (isCorrect && seconds < within)
            {
                return grade;
            }
        }

        return isCorrect ? ExamGrade.C : ExamGrade.F;
    }

    /// <summary>On a paper each wrong answer costs a mark; without any right one it is the worst.</summary>
    public static ExamGrade CalculateGrade(int rights, int questions, double seconds) =>
        rights == 0 ? ExamGrade.F : (ExamGrade)Math.Min((int)CalculateGrade(true, seconds) + questions - rights, (int)ExamGrade.C);

    public void StartExam(params ExamQuestion[] paper)
    {
        (_paper, _number, _rights, _timed, _thought, _marked, _hasLooked) = (paper, 0, 0, 0, 0.0, 0.0, false);
        examPanel?.SetActive(true);
        resultPanel?.SetActive(false);
        Ask();
    }

    private void Ask()
    {
        _audio.PlaySFX(paperSfx);
        watch?.Seconds = 0f;
        watch?.Misses = _number - _rights;
        WriteInk("");
        (_isTimerRunning, _askedAt) = (false, Time.RealNow);
        (_isAppearing, _kept) = (true, -1);
        WriteQuestion();
        SetUsable(false);
        Host.Routines.Run(this, Begin());
    }

    /// <summary>Which answer has its own key pressed now; -1 for none. Nobody turns pages with those.</summary>
    private int NumberPressed => Array.FindIndex(_numbers, static key => key is { WasPressed: true });

    /// <summary>The answer that is chosen at first isn't meant by whoever still presses the key for what was before it.</summary>
    private void Press(int index)
    {
        if (index == 0 && !answerButtons[0].IsHovered && NumberPressed != index && (_interface.Actions.IsHammeredSince(_askedAt) || (!_hasLooked && Time.RealNow - _askedAt < StillTurns)))
        {
            _hasLooked = true;
            Host.Tweens.Finish(answerButtons[0].Object);
            answerButtons[0].Rectangle.Punch(s_duck, 0.2f);
            return;
        }

        Answer(index);
    }

    public void Answer(int index)
    {
        if (!_isTimerRunning || Question is not { } question)
        {
            return;
        }

        _isTimerRunning = false;
        double seconds = Thought;
        _thought += seconds;
        bool isCorrect = question.Answers[index].IsRight;

        _rights += isCorrect ? 1 : 0;
        if (isCorrect && !question.IsOpen)
        {
            // Nobody is hurried over what he thinks, and a wrong answer costs its mark however quick it was.
            _timed++;
            _marked += seconds;
        }

        for (int i = 0; i < question.Answers.Length; i++)
        {
            // What is written on a paper can be read on it afterwards.
            foreach (TalkEffect written in question.Answers[i].Effects)
            {
                _saves.SetGameFlag(written.Flag, i == index);
            }
        }

        _audio.PlaySFX(isCorrect ? correctAnswerSfx : wrongAnswerSfx);
        SetUsable(false);
        for (int i = 0; i < answerTexts.Count; i++)
        {
            string sign = question.Answers[i].IsRight && (i == index || !question.IsOpen) ? "<color=#5FBF7A><sprite name=\"tick\"></color>  " : i == index ? "<color=#E8473F><sprite name=\"xmark\"></color>  " : "";
            answerTexts[i].Text = sign + Read(question.Answers[i]);
        }

        WriteInk(question.Ink is { } ink ? Read(ink) : "");
        OnAnswerSubmitted?.Invoke(isCorrect, seconds);
        Host.Routines.Run(this, GoOn());
    }

    protected override void OnWake()
    {
        for (int i = 0; i < answerButtons.Count; i++)
        {
            int index = i;
            answerButtons[i].Clicked.Add(() => Press(index));
        }

        _numbers = [.. answerButtons.Select((_, i) => _interface.Actions[Actions.Interface].Find($"Answer{i + 1}"))];

        closeButton?.Clicked.Add(Close);
        doubleButton?.Clicked.Add(() => _ads.ShowRewardedAd(isEarned =>
        {
            if (isEarned)
            {
                Pay(1f);
                _saves.SaveSoon();
            }

            WriteResult();
        }));
    }

    protected override void OnEnable()
    {
        _uiRegistry.ShowPlayerHUD(false);
        Host.Texts.LanguageChanged += Translate;
        ExamQuestion[] all = [.. ExamQuestion.ReadAll(_talks)];
        if (all.Length == 0)
        {
            Log.Warning("[SchoolExamController] No questions configured!");
            _screens.Close(Screens.Exam);
            return;
        }

        ExamQuestion[] own = [.. _quests.OpenObjectives(ObjectiveType.CompleteExam, _time.CurrentTimeOfDay).Select(step => ExamQuestion.Read(_talks, step.Quest.questId)).FirstOrDefault(static paper => paper.Any()) ?? []];
        _isQuests = own.Length > 0;
        _audio.PlayMusic(examMusic);
        StartExam(_isQuests ? own : [Draw(all)]);
    }

    /// <summary>Nothing is asked twice before everything was asked once.</summary>
    private ExamQuestion Draw(ExamQuestion[] all)
    {
        List<string> asked = _saves.GetSaveData()?.GameState.examsAsked ?? [];
        ExamQuestion[] fresh = Array.FindAll(all, question => !asked.Contains(question.Id));
        if (fresh.Length == 0)
        {
            asked.Clear();
            fresh = all;
        }

        ExamQuestion drawn = Host.Chance.Pick(fresh);
        asked.Add(drawn.Id);
        return drawn;
    }

    protected override void OnDisable()
    {
        _uiRegistry.ShowPlayerHUD(true);
        Host.Texts.LanguageChanged -= Translate;
    }

    protected override void OnFrame()
    {
        if (_isAppearing && NumberPressed is var early and >= 0)
        {
            _kept = early;
        }

        _hasLooked |= answerButtons.FindIndex(static answer => answer.IsFocused) > 0;
        if (_isTimerRunning && timerText != null)
        {
            timerText.Text = TellSeconds(Thought);
            watch?.Seconds = (float)Thought;
        }
    }

    private double Thought => Math.Max(0.0, Time.RealNow - _started);

    private System.Collections.IEnumerator Begin()
    {
        yield return Wait.UnscaledSeconds(AsleepSeconds);
        _started = Time.RealNow + (ReadingSeconds - AsleepSeconds) + ForLetter * ((questionText?.Text.Length ?? 0) + answerTexts.Sum(static answer => answer.Text.Length));
        (_isTimerRunning, _isAppearing) = (true, false);
        SetUsable(true);
        if (_kept >= 0)
        {
            Answer(_kept);
        }
    }

    private System.Collections.IEnumerator GoOn()
    {
        yield return Wait.UnscaledSeconds(feedbackDelay);
        if (_number + 1 < _paper.Length)
        {
            _number++;
            Ask();
            yield break;
        }

        AnswerTime = _thought / _paper.Length;
        FinalGrade = CalculateGrade(_rights, _paper.Length, _marked / Math.Max(1, _timed));
        _audio.PlayMusic(_game.CurrentScene?.sceneBGM);
        examPanel?.SetActive(false);
        resultPanel?.SetActive(true);
        if (gradeText != null)
        {
            gradeText.Word = FinalGrade.ToString();
            gradeText.Fall();
        }

        _experience = _players.GetComponent<PlayerStats>() is { XPToNextLevel: > 0f } stats
            ? stats.XpShare(xpPercentAtTopGrade * Reward.exp / 100f) : Reward.exp;
        HandIn();
        RingBell();

        // Its pay still gets into the same write.
        _saves.SaveSoon();
        WriteResult();
        OnExamComplete?.Invoke(FinalGrade, AnswerTime, Reward);
    }

    /// <summary>
    /// The next part of the day begins; after a night at school the morning does. What a quest asks ends at noon, and for whoever
    /// comes after that it leaves the afternoon to what follows.
    /// </summary>
    private void RingBell()
    {
        _audio.PlaySFX(bellSfx);
        _time.SetTime(_time.CurrentTimeOfDay switch
        {
            TimeOfDay.Morning => 12f,
            TimeOfDay.Afternoon => _isQuests ? _time.CurrentTime : 17f,
            TimeOfDay.Evening => 20f,
            _ => 8f,
        });
    }

    private void Close() => _screens.Close(Screens.Exam);

    /// <summary>
    /// The mark, what it pays and the step that waited for it are kept together, whatever happens to the screen. One paper a day is
    /// paid, and each that a quest has asked for.
    /// </summary>
    private void HandIn()
    {
        _isPaid = _examObjectiveTracker.OnExamCompleted(FinalGrade) | _purses.TakePaper();
        _paidShare = 0f;
        if (_isPaid)
        {
            Pay(_ads.AdsDisabled ? 1f : 0.5f);
        }
    }

    /// <summary>Pays so much of the reward in all.</summary>
    private void Pay(float share)
    {
        _money.AddCurrency(CurrencyType.Gold, (int)(Reward.gold * share) - (int)(Reward.gold * _paidShare));
        _players.GetComponent<PlayerStats>()?.GainXp(_experience * (share - _paidShare));
        _paidShare = share;
    }

    private ExamRewardConfig Reward => FinalGrade switch
    {
        ExamGrade.SS => rewardSS,
        ExamGrade.S => rewardS,
        ExamGrade.A => rewardA,
        ExamGrade.B => rewardB,
        ExamGrade.C => rewardC,
        _ => rewardF,
    };

    private string Read(Corvane.Game.Talk.Files.TalkRow row) => row.Texts[Math.Min(Host.Texts.Language, row.Texts.Length - 1)].Text;

    private void WriteInk(string words)
    {
        inkText?.Text = words;
        resultInkText?.Text = words;
    }

    private void Translate(int language)
    {
        if (inkText is { Text.Length: > 0 } && Question?.Ink is { } ink)
        {
            WriteInk(Read(ink));
        }

        if (resultPanel is { ActiveSelf: true })
        {
            WriteResult();
        }
        else
        {
            WriteQuestion();
        }
    }

    private void WriteQuestion()
    {
        if (Question is not { } question)
        {
            return;
        }

        examTypeText?.Bind("EXAM_TYPE_" + question.Subject.ToUpperInvariant());
        questionGiverNameText?.Text = _talks.NameOf(question.Question.Who);
        questionText?.Text = Read(question.Question);
        timerText?.Text = TellSeconds(0.0);
        if (questionGiverIconImage != null)
        {
            questionGiverIconImage.Person = _talks.People.GetValueOrDefault(question.Question.Who)?.Body ?? "";
        }

        for (int i = 0; i < answerTexts.Count && i < question.Answers.Length; i++)
        {
            answerTexts[i].Text = Read(question.Answers[i]);
        }
    }

    /// <summary>As long as he only reads, nothing is counted, and no zero stands there as if the watch had stopped.</summary>
    private string TellSeconds(double seconds) => seconds > 0.0 ? Host.Texts.Get("EXAM_SECONDS", values: [(int)seconds]) : "";

    private void WriteResult()
    {
        string time = _interface.Number(AnswerTime, "0.0");
        resultMessageText?.Text = _paper.Length > 1 ? Host.Texts.Get("EXAM_RESULT_PAPER", values: [_rights, _paper.Length, time])
            : Host.Texts.Get("EXAM_RESULT_" + FinalGrade, values: [time, Read(Question!.Answers[Question.Right])]);
        rewardText?.Text = !_isPaid ? Host.Texts.Get("EXAM_PAID_TODAY") : $"<sprite name=\"coin\"> {_interface.Number((int)(Reward.gold * _paidShare))}     <sprite name=\"star\"> {_interface.Number((int)MathF.Round(_experience * _paidShare))}";
        doubleButton?.Object.SetActive(_isPaid && _paidShare < 1f && _ads.IsRewardedReady);
    }

    private void SetUsable(bool usable)
    {
        foreach (Button button in answerButtons)
        {
            button.Interactable = usable;
        }
    }
}

/// <summary>What a mark pays; experience is a weight.</summary>
public record struct ExamRewardConfig
{
    public int gold;
    public int exp;
}
