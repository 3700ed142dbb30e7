/*
 * Runs the screen on which a character is picked and stat points are spent, reset or explained.
 * Opening it sets the selection, builds the grid and calls Refresh, which redraws the sheet from
 * _selected; a click on a cell, a confirmed change and a new language end there again. Points
 * belong to whoever is played, while the selection may be somebody else, so Refresh and ShowStat
 * work with a player that is null unless both are the same. OnFrame follows hover, focus and a
 * held button, and what it leaves in _told decides whether UpgradeStat listens.
 */
using System.Globalization;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Combat.Styles;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Economy;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Friends;
using Corvane.Game.Gangs;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Save;

namespace Corvane.Game.UI.Menus;

/// <summary>Who can be played, what he is like, and where the points go that a level brings. The game stands still meanwhile.</summary>
public sealed class CharacterSelectionUI : Component
{
    private const int LeastCells = 6;

    private const float Fading = 0.5f, PortraitFading = 0.6f;

    public Graphic? bgImage;
    public Image? characterImage;
    public Label? characterNameText;
    public Label? levelText;
    public Label? availableStatPointsText;

    /// <summary>What his levels have done to those who once were a match for him.</summary>
    public Label? outgrownText;
    public Label? characterDescriptionText;
    public Label? resetStatsLabel;
    public Rectangle? characterGridContainer;
    public AssetKey<Template> cellTemplate;
    public Button? closeButton;
    public Button? resetStatsButton;
    public Button? confirmButton;
    public Label? confirmText;

    /// <summary>Lets whoever is played change his clothes.</summary>
    public Button? skinSelectionButton;

    /// <summary>One for each stat, in the order of <see cref="StatType"/>: the button that spends a point, with the stat's name and numbers on it.</summary>
    public List<Button> upgradeButtons = [];

    public Rectangle? statTooltipPanel;
    public Label? statTooltipTitleText;
    public Label? statTooltipBodyText;
    public float statTooltipHoldSeconds = 0.35f;
    public float statTooltipRise = 14f;
    public int resetStatsDiamondCost = 10;

    /// <summary>The quest that brings the first style; until then mastery has nothing to master.</summary>
    public string masteryQuestId = "";

    [Inject] private RelationshipSystemManager _relationships = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private Screens _screens = null!;
    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private MoneyManager _money = null!;
    [Inject] private PlayerRegistry _playerRegistry = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private CharacterManager _characters = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private UserInterface _interface = null!;

    [Inject] private VFXEffectPooler _effects = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private StyleMasteryService _styles = null!;

    /// <summary>By how much a line of the list jumps when it has grown.</summary>
    private const float Jump = 7f;

    private readonly List<CharacterButton> _cells = [];
    /// <summary>
    /// Whom the sheet shows, not necessarily whoever is played. It stays null when nobody is played
    /// and nobody is available, and then Refresh does nothing.
    /// </summary>
    private CharacterBaseStats? _selected;

    /// <summary>The stat that is being explained. The click that ends this spends nothing.</summary>
    private int _told = -1;

    /// <summary>The stat that the sheet explains: where the focus is, which goes along with the mouse.</summary>
    private int _read = -1;

    private PlayerStats? Stats => _playerRegistry.GetComponent<PlayerStats>();

    /// <summary>Leaves the screen.</summary>
    public void Close() => _screens.Close(Screens.Characters);

    /// <summary>Asks, then spends a point on whoever is played.</summary>
    public void UpgradeStat(StatType stat)
    {
        if (_told >= 0 || Stats is not { } player)
        {
            return;
        }

        if (player.AvailableStatPoints <= 0)
        {
            _uiRegistry.ShowMessageDialog(Host.Texts.Get("STAT_UPGRADE_NO_POINTS"), null);
            return;
        }

        float points = player.GetPermanentStat(stat);
        // Worked out before anything is spent, because the text serves twice: in the question, and
        // in the toast after the upgrade, when the stat has already moved on. With 3 points it
        // sets the value at 3 against the value at 4.
        string now = player.characterData is { } who ? $"{Host.Texts.Get(InfoOf(stat))} {Derived(who, stat, points)} → {Derived(who, stat, points + 1f)}" : "";
        _uiRegistry.ShowConfirmation(Host.Texts.Get("STAT_UPGRADE_CONFIRM", values: [Host.Texts.Get("STAT_NAME_" + KeyOf(stat)), now]), () =>
        {
            player.UpgradeStat(stat);
            Refresh();
            LetFeel(stat, now);
        }, null);
    }

    /// <summary>What has grown is seen in the list at once, read over the game, and felt when he goes on.</summary>
    private void LetFeel(StatType stat, string change)
    {
        // The stat's number is the index of its line, so upgradeButtons must keep the order of
        // StatType.
        upgradeButtons[(int)stat].Transform.Punch(new Vector3(0f, Jump, 0f), 0.3f);
        _uiRegistry.ShowLeaderboardToast($"{Host.Texts.Get("STAT_NAME_" + KeyOf(stat))}: {change}");
        if (Stats is { } player)
        {
            _effects.Spawn("LevelUpEffect", player.Transform.Position, Quaternion.Identity, _audio);
        }
    }

    /// <summary>Takes all spent points back, for diamonds.</summary>
    public void ResetStats()
    {
        if (SpentPoints <= 0 || Stats is not { } player)
        {
            _uiRegistry.ShowMessageDialog(Host.Texts.Get("STAT_RESET_NOTHING"), null);
        }
        else if (!_money.CanAfford(CurrencyType.Diamond, resetStatsDiamondCost))
        {
            _uiRegistry.ShowMessageDialog(Host.Texts.Get("STAT_RESET_NO_GOLD", values: [resetStatsDiamondCost]), null);
        }
        else
        {
            _uiRegistry.ShowConfirmation(Host.Texts.Get("STAT_RESET_CONFIRM", values: [SpentPoints, resetStatsDiamondCost]), () =>
            {
                // Paid first, and the points come back only if the payment went through; the check
                // before the question doesn't take anything yet.
                if (_money.SpendCurrency(CurrencyType.Diamond, resetStatsDiamondCost))
                {
                    int points = player.ResetStatPoints();
                    Refresh();
                    _uiRegistry.ShowMessageDialog(Host.Texts.Get("STAT_RESET_DONE", values: [points]), null);
                }
            }, null);
        }
    }

    /// <summary>Goes on as the chosen one, right where the player stands.</summary>
    public void ConfirmCharacterSelection()
    {
        // The button is hidden or locked in the same cases, but the rule is asked again here,
        // because this method is public and can be called without the button.
        if (_selected is { } character && !IsLocked(character) && WhoIsNeeded(character) == null)
        {
            _characters.SetCurrentCharacter(character);
            _characters.SetPlayerSelectedCharacter(character);
            _game.RefreshPlayerCharacterInPlace();
            Close();
        }
    }

    protected override void OnWake()
    {
        closeButton?.Clicked.Add(Close);
        resetStatsButton?.Clicked.Add(ResetStats);
        confirmButton?.Clicked.Add(ConfirmCharacterSelection);
        skinSelectionButton?.Clicked.Add(() => _screens.Open(Screens.Wardrobe));
        for (int i = 0; i < upgradeButtons.Count; i++)
        {
            // Copied inside the loop, so that each handler keeps its own stat; a handler that used
            // i would see its final value, the number of buttons.
            var stat = (StatType)i;
            upgradeButtons[i].Clicked.Add(() => UpgradeStat(stat));
        }
    }

    protected override void OnEnable()
    {
        // Paired with OnDisable, which undoes the pause and the language handler. Without that the
        // game would stand still after closing, and Refresh would run for a closed screen.
        _game.SetPaused(true);
        Host.Texts.LanguageChanged += Translate;
        statTooltipPanel?.Object.SetActive(false);
        List<CharacterBaseStats> available = _characters.GetAvailableCharacters() ?? [];
        // The played one comes first, then the first in the list, then nobody. It is set before
        // the rest, since Refresh reads it and marks the cells that the grid has just made.
        _selected = Stats?.characterData ?? available.FirstOrDefault();
        PopulateCharacterGrid(available);
        Refresh();
    }

    protected override void OnDisable()
    {
        _game.SetPaused(false);
        Host.Texts.LanguageChanged -= Translate;
    }

    protected override void OnFrame()
    {
        // Only while no focus is shown, so the mouse doesn't take it from somebody who steers by
        // it. A line that already has it is left alone, which spares a Focus call on each frame.
        if (!_interface.IsFocusSeen && upgradeButtons.Find(static button => button.IsHovered) is { IsFocused: false } lit)
        {
            // What the mouse lies on is explained, so the keys mean it as well.
            lit.Focus();
        }

        int read = upgradeButtons.FindIndex(static button => button.IsFocused);
        if (read != _read && _selected is { } who)
        {
            _read = read;
            characterDescriptionText?.Text = Describe(who);
        }

        int held = upgradeButtons.FindIndex(button => button.IsPressed && button.SincePress >= statTooltipHoldSeconds);
        if (held == _told)
        {
            return;
        }

        // Reached only when the held line changes. From here on a value of 0 or more makes
        // UpgradeStat return, so letting go after reading the tooltip doesn't ask to spend a
        // point.
        _told = held;
        statTooltipPanel?.Object.SetActive(held >= 0);
        if (held >= 0 && statTooltipPanel != null)
        {
            string key = KeyOf((StatType)held);
            statTooltipTitleText?.Text = Host.Texts.Get("STAT_NAME_" + key);
            statTooltipBodyText?.Text = Host.Texts.Get("STAT_DESC_" + key);
            Area line = upgradeButtons[held].Rectangle.Area;
            // Only Y follows the line: with the line at 100, a height of 40 and a rise of 14 the
            // panel lands at 154. X stays as laid out.
            statTooltipPanel.Offset = statTooltipPanel.Offset with { Y = upgradeButtons[held].Rectangle.Offset.Y + line.Height + statTooltipRise };
        }
    }

    /// <summary>Points that were spent on whoever is played.</summary>
    private int SpentPoints => Stats is { characterData: { } who } player
        ? Maths.Round(Enum.GetValues<StatType>().Sum(stat => player.GetPermanentStat(stat) - InitialOf(who, stat)))
        : 0;

    /// <summary>
    /// Vitality becomes VITALITY, and CombatMastery becomes COMBATMASTERY. The text keys with
    /// STAT_NAME_ and STAT_DESC_ end in this, so a renamed member of StatType loses its texts until
    /// the keys follow.
    /// </summary>
    private static string KeyOf(StatType stat) => stat.ToString().ToUpperInvariant();

    /// <summary>
    /// What a character starts with. SpentPoints subtracts it from the permanent value: 8 now
    /// against 5 at the start counts as 3 spent. A stat that isn't listed falls through to combat
    /// mastery.
    /// </summary>
    private static float InitialOf(CharacterBaseStats who, StatType stat) => stat switch
    {
        StatType.Vitality => who.initialVitality,
        StatType.Strength => who.initialStrength,
        StatType.Defense => who.initialDefense,
        StatType.Dexterity => who.initialDexterity,
        StatType.Charm => who.initialCharm,
        _ => who.initialCombatMastery,
    };

    /// <summary>
    /// Locked are an empty cell, a character with the flag set, and one whose quest isn't
    /// completed. An empty quest id asks for no quest.
    /// </summary>
    private bool IsLocked(CharacterBaseStats? character) => character is null or { isLocked: true }
        || (character.playableAfterQuestId.Length > 0 && !_quests.IsQuestCompleted(character.playableAfterQuestId));

    /// <summary>Whether a quest decides who is played here.</summary>
    private bool IsLent => _game.CurrentScene is { } place && _characters.HasQuestCharacterOverride(place.sceneArea) && Stats?.characterData != null;

    /// <summary>Whom the story needs so much that nobody can go on as this one; nobody if he can.</summary>
    private CharacterBaseStats? WhoIsNeeded(CharacterBaseStats character) => IsLent ? Stats!.characterData : _quests.IsInStory(character) ? character : null;

    private bool IsPlayed(CharacterBaseStats? character) => character != null && CharacterBaseStats.IsSame(character, Stats?.characterData);

    private void Translate(int language) => Refresh();

    private void PopulateCharacterGrid(List<CharacterBaseStats> available)
    {
        if (characterGridContainer == null || Host.Assets.Get(cellTemplate) is not { } template)
        {
            return;
        }

        foreach (CharacterButton cell in _cells)
        {
            cell.Object.Destroy();
        }

        _cells.Clear();

        // Runs past the end of a short list: with 4 characters, cells 5 and 6 get a null one,
        // which IsLocked takes as locked and LevelOf as level 1.
        for (int i = 0; i < Math.Max(LeastCells, available.Count); i++)
        {
            CharacterBaseStats? character = i < available.Count ? available[i] : null;
            CharacterButton cell = World.Copy(template, characterGridContainer, active: true).Get<CharacterButton>()!;
            cell.Initialize(character, Select, IsLocked(character), LevelOf(character));
            _cells.Add(cell);
        }
    }

    private void Select(CharacterBaseStats character)
    {
        _selected = character;
        Refresh();
        // After Refresh, because that decides whether the confirm button is active at all.
        if (_interface.IsFocusSeen && confirmButton is { IsActiveAndEnabled: true })
        {
            confirmButton.Focus();
        }
    }

    /// <summary>
    /// Whoever is played has his level in the live stats; for others the save is asked. No save
    /// gives 1, and a saved 0 is raised to 1.
    /// </summary>
    private int LevelOf(CharacterBaseStats? who) =>
        who == null ? 1 : IsPlayed(who) ? Stats!.CurrentLevel : Math.Max(1, _saves.GetCharacterStats(who.characterId)?.currentLevel ?? 1);

    /// <summary>What he has for good, also while somebody else is played.</summary>
    private float PermanentOf(CharacterBaseStats who, StatType stat)
    {
        if (IsPlayed(who))
        {
            return Stats!.GetPermanentStat(stat);
        }

        return _saves.GetCharacterStats(who.characterId) is not { } saved ? InitialOf(who, stat) : stat switch
        {
            StatType.Vitality => saved.vitality,
            StatType.Strength => saved.strength,
            StatType.Defense => saved.defense,
            StatType.Dexterity => saved.dexterity,
            StatType.Charm => saved.charm,
            _ => saved.combatMastery,
        };
    }

    private void Refresh()
    {
        if (_selected is not { } who)
        {
            return;
        }

        // Null from here on means that the sheet shows somebody who isn't played: his stats can be
        // read but not raised, and the confirm button may appear.
        PlayerStats? player = IsPlayed(who) ? Stats : null;
        foreach (CharacterButton cell in _cells)
        {
            cell.IsChosen = cell.Character == who;
            cell.Get<Button>()?.IsIdle = cell.Character == who && player != null;
        }

        if (bgImage != null && bgImage.Color != who.backgroundColor)
        {
            bgImage.ColorTo(who.backgroundColor, Fading).By(TweenClock.Unscaled);
        }

        string picture = "bust-" + who.characterSprite;
        // Compared first, as Refresh also runs after each spent point and change of language, and
        // the portrait would otherwise vanish and fade in again each time.
        if (characterImage != null && characterImage.PictureName != picture)
        {
            characterImage.PictureName = picture;
            characterImage.FadeTo(1f, PortraitFading).From(0f).By(TweenClock.Unscaled);
        }

        characterNameText?.Text = who.characterName;
        levelText?.Text = Host.Texts.Get("CHAR_LEVEL", values: [LevelOf(who)]);
        characterDescriptionText?.Text = Describe(who);
        // These are the points of whoever is played, even while the sheet shows somebody else, so
        // ShowStat needs the player as well before it offers a gain.
        int points = Stats?.AvailableStatPoints ?? 0;
        availableStatPointsText?.Text = Host.Texts.Get("STAT_POINTS_AVAILABLE", values: [points]);
        outgrownText?.Text = TellOutgrown();
        for (int i = 0; i < upgradeButtons.Count; i++)
        {
            ShowStat((StatType)i, upgradeButtons[i], who, player, points > 0);
        }

        resetStatsLabel?.Text = Host.Texts.Get("STAT_RESET_BUTTON", values: [resetStatsDiamondCost]);
        if (resetStatsButton != null)
        {
            resetStatsButton.Interactable = SpentPoints > 0;
        }

        string? reason = WhoIsNeeded(who) is { } needed ? Host.Texts.Get("CHAR_LENT", values: [needed.characterName]) : null;
        // Hidden for whoever is played and for somebody locked. If only the story stands in the
        // way, the button stays and carries the reason.
        confirmButton?.Object.SetActive(player == null && !IsLocked(who));
        confirmButton?.LockReason = reason;
        skinSelectionButton?.Object.SetActive(player != null && !_fights.IsCombatModeEnabled);
        // No action while there is a reason, so the label doesn't offer a press that
        // ConfirmCharacterSelection would ignore.
        confirmText?.Action = reason == null ? "Submit" : "";
        confirmText?.Text = reason != null ? $"<color=#F0B429>{reason}</color>" : Host.Texts.Get("CHAR_PLAY_AS", values: [who.characterName]);
    }

    /// <summary>The gang that he has left behind the farthest.</summary>
    private string TellOutgrown()
    {
        (string gang, int levels) = ("", 0);
        // Looks for the widest gap. At level 12, gangs with levels 5 and 9 give 7 and 3, so the
        // first is named; on a tie the earlier one stays.
        foreach (Gang one in GangFactionMap.All)
        {
            string key = GangManner.KeyStart + one.Faction;
            // A null Stats counts as level 0, and 0 minus a positive level never beats levels;
            // that is why the body can use Stats without a check. A gang without an asset or with
            // level 0 is passed over.
            if (Host.Assets.Has<GangManner>(key) && Host.Assets.Get<GangManner>(key) is { level: > 0 and var match } && (Stats?.CurrentLevel ?? 0) - match > levels)
            {
                (gang, levels) = (one.DisplayName, Stats!.CurrentLevel - match);
            }
        }

        // The gap times the increase for each level, as a whole percentage: 4 levels at 0.05 each
        // would read 20.
        return levels > 0 ? Host.Texts.Get("CHAR_OUTGROWN", values: [gang, Maths.Round(levels * PlayerCombat.MoreForEachLevel * 100f)]) : "";
    }

    /// <summary>A stat with its number, and what a point more would make of it.</summary>
    private void ShowStat(StatType stat, Button line, CharacterBaseStats who, PlayerStats? player, bool hasPoints)
    {
        // Two numbers on purpose: the Number label shows the total for whoever is played, while
        // the derived values start from the permanent stat, the one that a point raises. For
        // others both are the same.
        float permanent = PermanentOf(who, stat), now = player?.GetTotalStatLevel(stat) ?? permanent;
        line.LockReason = stat == StatType.CombatMastery && masteryQuestId.Length > 0 && !_quests.IsQuestCompleted(masteryQuestId)
            ? Host.Texts.Get("STAT_MASTERY_LATER") : null;
        line.IsIdle = player == null || !hasPoints;
        LabelOf("Number")?.Text = now.ToString("F0", CultureInfo.InvariantCulture);
        // The lock reason wins over the numbers. The step to one point more is shown only for
        // whoever is played and with a point in hand, since only then can it be bought.
        LabelOf("Gain")?.Text = line.LockReason ?? (player != null && hasPoints
            ? $"{Host.Texts.Get(InfoOf(stat))} {Derived(who, stat, permanent)} → <color=#5FBF7A>{Derived(who, stat, permanent + 1f)}</color>"
            : $"{Host.Texts.Get(InfoOf(stat))} {Derived(who, stat, permanent)}");

        Label? LabelOf(string name) => line.Transform.Find(name)?.Object.Get<Label>();
    }

    private static string InfoOf(StatType stat) => stat switch
    {
        StatType.Vitality => "CHAR_INFO_HP",
        StatType.Strength => "CHAR_INFO_DMG",
        StatType.Defense => "CHAR_INFO_DEF",
        StatType.Dexterity => "CHAR_INFO_CRIT",
        StatType.Charm => "CHAR_INFO_CHARM",
        _ => "CHAR_INFO_MASTERY",
    };

    /// <summary>
    /// Turns points into the figure shown for them. Defense, dexterity and mastery come as
    /// fractions and are multiplied by 100, so 0.125 becomes 12.5; charm is the points times a
    /// bonus for each.
    /// </summary>
    private float ValueOf(CharacterBaseStats who, StatType stat, float points) => stat switch
    {
        StatType.Vitality => who.HealthAt(points),
        StatType.Strength => who.DamageAt(points),
        StatType.Defense => CharacterBaseStats.DamageReductionAt(points) * 100f,
        StatType.Dexterity => who.CritAt(points) * 100f,
        StatType.Charm => points * _relationships.Growth.charmRelationshipBonusPerPoint,
        _ => _styles.LearntFaster(points) * 100f,
    };

    /// <summary>
    /// Has to name just the stats that ValueOf multiplies by 100; change one and the other must
    /// follow.
    /// </summary>
    private static string SuffixOf(StatType stat) => stat is StatType.Defense or StatType.Dexterity or StatType.CombatMastery ? "%" : "";

    private string Derived(CharacterBaseStats who, StatType stat, float points) =>
        _interface.Number(ValueOf(who, stat, points), "0.#") + SuffixOf(stat);

    /// <summary>Who he is, and what the stat is good for that one stands on; the numbers stand on the board.</summary>
    private string Describe(CharacterBaseStats who)
    {
        string about = Host.Texts.Get(who.description).Trim();
        // Without a focused line only the character is described; OnFrame sets _read back to -1 as
        // soon as the focus leaves the stats.
        return _read < 0 ? about : $"{about}\n\n<b>{Host.Texts.Get("STAT_NAME_" + KeyOf((StatType)_read))}</b>\n{Host.Texts.Get("STAT_DESC_" + KeyOf((StatType)_read))}";
    }
}
