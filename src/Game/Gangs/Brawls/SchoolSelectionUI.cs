/*
 * Shows the schools that can be challenged, keeps track of the chosen one and hands it to the
 * letter box when the player starts. The game is paused while the component is enabled. A click or
 * a visible focus on a flag leads to Address, which stores the index, fades the letter out, lets
 * Write fill it in and fades it back. Buttons and schools are matched by position, so
 * schoolButtons and the box's schools must be in the same order.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Engine.Localisation;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Kit.Decor;

namespace Corvane.Game.Gangs.Brawls;

/// <summary>The challenge letter. Each school's flag is an address; choosing one rewrites the letter.</summary>
public sealed class SchoolSelectionUI : Component
{
    private const float Rewrites = 0.15f;
    private const string ChosenRim = "#F6C344";

    public List<Button> schoolButtons = [];
    public Button? startBrawlButton;
    public Button? closeButton;
    public Group? letter;
    public Emblem? stamp;
    public Label? schoolNameText;
    public Label? schoolDescriptionText;
    public Label? rivalsText;
    public Label? timeText;
    public Label? prizeText;
    public Label? remainingChallengesText;
    public Label? againText;

    [Inject] private GameManager _game = null!;
    [Inject] private Screens _screens = null!;
    [Inject] private BrawlManager _brawls = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private UserInterface _interface = null!;

    private BrawlSchoolSystem? _box;
    private int _selectedSchoolIndex;
    /// <summary>
    /// The number of challenges last written on the letter; -1 makes UpdateChallengeDisplay write
    /// it again.
    /// </summary>
    private int _shownLeft = -1;

    protected override void OnWake()
    {
        closeButton?.Clicked.Add(() => _screens.Close(Screens.Schools));
        startBrawlButton?.Clicked.Add(OnStartBrawlClicked);
        for (int i = 0; i < schoolButtons.Count; i++)
        {
            // Each handler needs its own copy: the loop variable is shared, and by the time of a
            // click it would equal schoolButtons.Count for all of them.
            int index = i;
            schoolButtons[i].Clicked.Add(() => OnSchoolButtonClicked(index));
        }
    }

    protected override void OnEnable()
    {
        _game.SetPaused(true);
        _box = World.Find<BrawlSchoolSystem>();
        Host.Texts.LanguageChanged += Translate;
        for (int i = 0; i < schoolButtons.Count; i++)
        {
            // Buttons beyond the last school are hidden. Without a box the comparison with null is
            // false, so all of them are.
            schoolButtons[i].Object.SetActive(i < _box?.schools.Count);
        }

        Write();
    }

    protected override void OnDisable()
    {
        _game.SetPaused(false);
        // Without this, opening the letter again would subscribe Translate twice.
        Host.Texts.LanguageChanged -= Translate;
    }

    protected override void OnFrame()
    {
        UpdateChallengeDisplay();
        // Where the focus is visible, resting it on a flag is enough to choose. IndexOf gives -1
        // for any other button, and the choice stays as it was.
        if (_interface is { IsFocusSeen: true, Focused: Button flag } && schoolButtons.IndexOf(flag) is >= 0 and var index)
        {
            Address(index);
        }
    }

    private void Translate(int language) => Write();

    /// <summary>The letter is for whoever's flag is looked at.</summary>
    private void Address(int schoolIndex)
    {
        // OnFrame comes here in every frame that the focus rests on a flag; without this test the
        // sound and the fade would start afresh each time.
        if (schoolIndex != _selectedSchoolIndex)
        {
            _selectedSchoolIndex = schoolIndex;
            _audio.PlaySFX("PageTurn");
            // Write reads _selectedSchoolIndex only when the fade is over, so after two quick
            // changes the letter shows the later school.
            letter?.FadeTo(0f, Rewrites).Then(() =>
            {
                Write();
                letter.FadeTo(1f, Rewrites);
            });
        }
    }

    private void OnSchoolButtonClicked(int schoolIndex)
    {
        Address(schoolIndex);
        if (_interface.IsFocusSeen)
        {
            startBrawlButton?.Focus();
        }
    }

    private void OnStartBrawlClicked() => _box?.SelectSchool(_selectedSchoolIndex);

    private void Write()
    {
        // Nothing is cleared here: without a box or a brawl the letter keeps what it said before.
        if (_box == null || _selectedSchoolIndex >= _box.schools.Count || _box.schools[_selectedSchoolIndex] is not { brawlConfig: { } brawl } school)
        {
            return;
        }

        for (int i = 0; i < schoolButtons.Count; i++)
        {
            if (schoolButtons[i].Transform.Find("Cloth")?.Object.Get<Emblem>() is { } cloth)
            {
                (cloth.Rim, cloth.RimColor) = i == _selectedSchoolIndex ? (9f, Color.Parse(ChosenRim)) : (5f, Color.Parse("#2A1A10"));
            }
        }

        if (stamp != null && schoolButtons[_selectedSchoolIndex].Transform.Find("Mark")?.Object.Get<Emblem>() is { } mark
            && schoolButtons[_selectedSchoolIndex].Transform.Find("Cloth")?.Object.Get<Emblem>() is { } flag)
        {
            (stamp.Sign, stamp.Color) = (mark.Sign, flag.Color);
        }

        Texts texts = Host.Texts;
        schoolNameText?.Text = texts.Get("SCHOOL_TO", values: [texts.Get(school.schoolName)]);
        schoolDescriptionText?.Text = texts.Get(school.schoolDescription);
        rivalsText?.Text = brawl.enemySpawnPoints.Count.ToString();
        // Rank S needs 240 seconds left, so this is how long the fight may take for it: a limit of
        // 330 leaves 90, shown as 1:30.
        float forS = brawl.timeLimit - BrawlResult.SecondsForS;
        timeText?.Text = $"{(int)(forS / 60f)}:{(int)(forS % 60f):00}";
        // The prize is read from the school, because SelectSchool copies these values into the
        // brawl only when the challenge is sent.
        prizeText?.Text = $"<sprite name=\"Money\"> {_interface.Number(school.moneyReward)}  <sprite name=\"star\"> {_interface.Number(school.xpReward)}";
        // After a change of language the number may be the same while its text is not, so the
        // comparison in UpdateChallengeDisplay has to fail once.
        _shownLeft = -1;
        UpdateChallengeDisplay();
    }

    private void UpdateChallengeDisplay()
    {
        int left = _brawls.GetRemainingChallenges();
        if (left == _shownLeft)
        {
            return;
        }

        _shownLeft = left;
        remainingChallengesText?.Text = Host.Texts.Get("SCHOOL_LEFT", values: [left]);
        againText?.Text = Host.Texts.Get("SCHOOL_RESET");
    }
}
