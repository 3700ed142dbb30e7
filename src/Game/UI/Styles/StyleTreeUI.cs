using System.Globalization;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Combat.Styles;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Economy;
using Corvane.Game.Kiosk;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Save;

namespace Corvane.Game.UI.Styles;

/// <summary>Each style as a plan of bus lines: the stops are its blows, and a bus drives to the one that is looked at.</summary>
public sealed class StyleTreeUI : Component
{
    private const float BusSeconds = 0.25f, HalfSpeed = 0.5f, PressGrows = 0.4f, PressSeconds = 0.25f;

    /// <summary>The middle of a stop's disc, from its left upper corner.</summary>
    private static readonly Vector2 s_disc = new(39f, 38f);

    private static readonly IFormatProvider s_comma = NumberFormatInfo.ReadOnly(new NumberFormatInfo { NumberDecimalSeparator = "," });

    public Label? masteryText;
    public Bar? xpFill;
    public Label? xpText;
    public Label? pointsText;
    public Button? closeButton;
    public Tabs? tabs;
    public AssetKey<Template> tabTemplate;
    public Rectangle? treeContent;
    public AssetKey<Template> nodeTemplate;
    public AssetKey<Template> edgeTemplate;

    /// <summary>The most room between two stops, beside each other and below.</summary>
    public Vector2 nodeSpacing = new(341f, 96f);
    public Rectangle? bus;
    public Image? previewImage;
    public StylePreviewRig? previewRig;
    public Button? playComboButton;
    public Button? slowMoButton;

    /// <summary>What a style is made for, over the picture that shows it.</summary>
    public Label? mannerText;
    public Label? nodeNameText;
    public Rectangle? inputPathRoot;
    public AssetKey<Template> inputChipTemplate;
    public Label? descriptionText;
    public Label? statLinesText;
    public Label? costText;
    public Button? confirmButton;
    public Label? confirmLabel;
    public Button? equipButton;
    public Label? equipLabel;

    /// <summary>Stands in place of the button for the style that he has.</summary>
    public Label? wornText;
    public Button? respecButton;
    public Label? respecLabel;
    public Color riddenColor = Color.White;
    public Color openColor = Color.White;
    public Color lockedColor = Color.White;

    [Inject] private StyleMasteryService _styles = null!;
    [Inject] private UserInterface _interface = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private Screens _screens = null!;
    [Inject] private MoneyManager _money = null!;
    [Inject] private GachaDraw _booth = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private CombatModeRegistry _fights = null!;
    [Inject] private PlayerRegistry _playerRegistry = null!;
    [Inject] private CharacterManager _characters = null!;
    [Inject] private SaveSystemManager _saves = null!;

    private readonly List<(CombatStyleTree.Node Node, Button Button)> _nodes = [];
    private readonly List<(CombatStyleTree.Node Node, Image Line)> _edges = [];
    private readonly List<Rectangle> _presses = [];
    private CombatStance? _viewed;
    private CombatStyleTree.Node? _selected;
    private Control? _lastFocus;
    private double _opened;

    private float CombatMastery => _playerRegistry.GetComponent<PlayerStats>()?.CombatMastery ?? 0f;

    private bool IsInCombat => _fights.IsCombatModeEnabled;

    private bool IsViewedOwned => _styles.IsOwned(_viewed?.StyleId);

    /// <summary>Whether it can still be won in the photo booth.</summary>
    private bool IsViewedPrinted => _viewed is { } style && !IsViewedOwned && _booth.Pool.combatStyles.Contains(style);

    protected override void OnWake()
    {
        closeButton?.Clicked.Add(Close);
        confirmButton?.Clicked.Add(PurchaseSelected);
        equipButton?.Clicked.Add(EquipViewedStyle);
        respecButton?.Clicked.Add(RespecViewedStyle);
        playComboButton?.Clicked.Add(PreviewSelected);
        slowMoButton?.Clicked.Add(ToggleSlowMo);
        foreach (CombatStance style in _styles.Catalog?.Styles ?? [])
        {
            if (tabs != null && Host.Assets.Get(tabTemplate) is { } template)
            {
                SceneObject tab = World.Copy(template, tabs.Transform, active: true);
                tab.Name = "Tab_" + style.StyleId;
                tab.Transform.SiblingIndex = tabs.Buttons.Count;
                tab.Transform.Find("Caption")?.Object.Get<Label>()?.Key = style.DisplayNameKey;
                tabs.Buttons.Add(tab.Get<Button>()!);
                tab.Get<Button>()!.Clicked.Add(() => Show(style));
            }
        }
    }

    protected override void OnEnable()
    {
        _opened = Time.RealNow;
        _game.SetPaused(true);
        _styles.OnStyleProgressChanged += Refresh;
        Host.Texts.LanguageChanged += Translate;
    }

    protected override void OnStart()
    {
        previewImage?.Picture = previewRig?.Texture;
        if ((_styles.Catalog?.Resolve(_screens.PageOf<string>(Screens.Styles) ?? "") ?? _styles.Catalog?.Resolve(_styles.EquippedStyleId) ?? _styles.Catalog?.Styles.FirstOrDefault()) is not { } style)
        {
            Log.Error("[StyleTreeUI] There are no styles to show.");
            return;
        }

        tabs?.Choose(_styles.Catalog!.Styles.IndexOf(style));
        Show(style);
    }

    protected override void OnDisable()
    {
        _game.SetPaused(false);
        _styles.OnStyleProgressChanged -= Refresh;
        Host.Texts.LanguageChanged -= Translate;
    }

    /// <summary>The blow that has the focus is the one that is shown.</summary>
    protected override void OnFrame()
    {
        if (_interface.Focused == _lastFocus)
        {
            return;
        }

        _lastFocus = _interface.Focused;
        if (_interface.IsFocusSeen && _nodes.Find(stop => stop.Button == _lastFocus) is { Node: { } node } && node != _selected)
        {
            Select(node);
        }
    }

    private void Close() => _screens.Close(Screens.Styles);

    private void Translate(int language) => Refresh(_viewed?.StyleId ?? "");

    private void Show(CombatStance style)
    {
        if (_viewed == style)
        {
            return;
        }

        (_viewed, _selected) = (style, null);
        BuildTree(CombatStyleTree.For(style)!);
        CombatStyleTree.Node? first = _nodes.Find(stop => _styles.CanUnlock(style, stop.Node.Attack) == UnlockRefusal.None).Node ?? _nodes.FirstOrDefault().Node;
        if (first != null)
        {
            // Also while no frame shows: whoever reads a hint by keys comes back to it.
            Select(first);
            ButtonOf(first)?.Focus();
        }
    }

    private void BuildTree(CombatStyleTree tree)
    {
        _nodes.ForEach(static stop => stop.Button.Object.Destroy());
        _edges.ForEach(static edge => edge.Line.Object.Destroy());
        _nodes.Clear();
        _edges.Clear();
        if (treeContent == null || Host.Assets.Get(nodeTemplate) is not { } stopTemplate || Host.Assets.Get(edgeTemplate) is not { } lineTemplate)
        {
            return;
        }

        CombatStyleTree.Node[][] rows = [.. tree.Nodes.GroupBy(static node => node.Depth).OrderBy(static row => row.Key).Select(static row => row.ToArray())];
        var places = new Dictionary<string, Vector2>();
        for (int depth = 0; depth < rows.Length; depth++)
        {
            for (int i = 0; i < rows[depth].Length; i++)
            {
                CombatStyleTree.Node node = rows[depth][i];
                SceneObject stop = World.Copy(stopTemplate, treeContent, active: true);
                stop.Name = "Node_" + node.NodeId;
                var rectangle = (Rectangle)stop.Transform;
                float across = MathF.Min(nodeSpacing.X, treeContent.Width / rows[depth].Length), down = MathF.Min(nodeSpacing.Y, (treeContent.Height - rectangle.Height) / Math.Max(1, rows.Length - 1));
                rectangle.Width = MathF.Min(rectangle.Width, across - 8f);
                rectangle.Offset = new Vector2((treeContent.Width / 2f) + ((i - ((rows[depth].Length - 1) / 2f)) * across) - (rectangle.Width / 2f), -down * depth);
                places[node.NodeId] = rectangle.Offset + (s_disc * new Vector2(1f, -1f));
                bool isDelayed = node.InputPath[^1] == ComboTiming.Delayed;
                stop.Transform.Find("Disc/Chip")?.Object.SetActive(!isDelayed);
                stop.Transform.Find("Disc/Wait")?.Object.SetActive(isDelayed);
                Button button = stop.Get<Button>()!;
                button.Clicked.Add(() => Press(node));
                _nodes.Add((node, button));
            }
        }

        foreach (CombatStyleTree.Node node in tree.Nodes)
        {
            if (node.ParentNodeId == null || !places.TryGetValue(node.ParentNodeId, out Vector2 from))
            {
                continue;
            }

            Vector2 way = places[node.NodeId] - from;
            SceneObject line = World.Copy(lineTemplate, treeContent, active: true);
            line.Transform.SiblingIndex = 0;
            var rectangle = (Rectangle)line.Transform;
            rectangle.Offset = from + (way / 2f);
            rectangle.Width = way.Length();
            rectangle.LocalAngles = new Vector3(0f, 0f, MathF.Atan2(way.Y, way.X) * Maths.RadiansToDegrees);
            _edges.Add((node, line.Get<Image>()!));
        }

        if (bus != null)
        {
            bus.SiblingIndex = treeContent.ChildCount - 1;
        }
    }

    private Button? ButtonOf(CombatStyleTree.Node node) => _nodes.Find(stop => stop.Node == node).Button;

    /// <summary>With keys the blow has been looked at already when it is pressed.</summary>
    private void Press(CombatStyleTree.Node node)
    {
        if (node == _selected && _interface.IsFocusSeen)
        {
            // Whoever still hammers a key from the talk before spends nothing; everybody else is asked at once.
            if (!_interface.Actions.IsUnseen(_opened, isAskedFor: true))
            {
                PurchaseSelected();
            }
        }
        else
        {
            Select(node);
        }
    }

    private void Select(CombatStyleTree.Node node)
    {
        bool isFirst = _selected == null;
        _selected = node;
        if (bus != null && ButtonOf(node)?.Rectangle is { } stop)
        {
            Vector2 place = stop.Offset + (s_disc * new Vector2(1f, -1f));
            if (isFirst)
            {
                bus.Offset = place;
            }
            else
            {
                bus.SlideTo(place, BusSeconds).By(TweenClock.Unscaled);
            }
        }

        ShowPresses(node);
        PreviewSelected();
        Refresh(_viewed!.StyleId);
    }

    private void ShowPresses(CombatStyleTree.Node node)
    {
        _presses.ForEach(static press => press.Object.Destroy());
        _presses.Clear();
        foreach (ComboTiming press in node.InputPath)
        {
            if (inputPathRoot != null && Host.Assets.Get(inputChipTemplate) is { } template)
            {
                SceneObject chip = World.Copy(template, inputPathRoot, active: true);
                chip.Get<Label>()?.Text = press == ComboTiming.Delayed ? "<sprite name=\"SpecialAttack\">" : "<sprite name=\"Fire\">";
                _presses.Add((Rectangle)chip.Transform);
            }
        }
    }

    private void PreviewSelected()
    {
        if (previewRig == null || _viewed == null || _selected == null)
        {
            return;
        }

        previewRig.Cast(_characters.GetPlayerSelectedCharacter(), _selected.Attack.ShownOn);
        previewRig.PlayCombo(_viewed, CombatStyleTree.For(_viewed)!.ChainTo(_selected), index =>
        {
            if (index < _presses.Count)
            {
                _presses[index].PunchScale(PressGrows, PressSeconds).By(TweenClock.Unscaled);
            }
        });
    }

    private void ToggleSlowMo()
    {
        if (previewRig != null && slowMoButton != null)
        {
            previewRig.SpeedScale = previewRig.SpeedScale < 0.9f ? 1f : HalfSpeed;
            slowMoButton.IsChosen = previewRig.SpeedScale < 0.9f;
            PreviewSelected();
        }
    }

    private void Refresh(string styleId)
    {
        if (_viewed is not { } style || styleId != style.StyleId)
        {
            return;
        }

        foreach ((CombatStyleTree.Node node, Button button) in _nodes)
        {
            ShowStop(style, node, button);
        }

        foreach ((CombatStyleTree.Node node, Image line) in _edges)
        {
            line.Color = ColorOf(style, node);
        }

        ShowHeader(style);
        ShowDetail(style);
        for (int i = 0; tabs != null && i < tabs.Buttons.Count; i++)
        {
            tabs.Buttons[i].Get<Group>()?.Alpha = _styles.IsOwned(_styles.Catalog!.Styles[i].StyleId) ? 1f : 0.6f;
        }
    }

    private Color ColorOf(CombatStance style, CombatStyleTree.Node node) =>
        !IsViewedOwned ? lockedColor : _styles.IsNodeUnlocked(style, node.Attack) ? riddenColor : _styles.CanUnlock(style, node.Attack) == UnlockRefusal.None ? openColor : lockedColor;

    private void ShowStop(CombatStance style, CombatStyleTree.Node node, Button button)
    {
        bool isUnlocked = IsViewedOwned && _styles.IsNodeUnlocked(style, node.Attack);
        UnlockRefusal refusal = _styles.CanUnlock(style, node.Attack);
        button.IsChosen = node == _selected;
        button.IsIdle = (isUnlocked ? _styles.CanUpgrade(style, node.Attack) : refusal) != UnlockRefusal.None;
        Transform stop = button.Transform;
        stop.Find("Disc")?.Object.Get<Image>()?.Color = ColorOf(style, node);
        stop.Find("Name")?.Object.Get<Label>()?.Text = Host.Texts.Get(node.Attack.DisplayNameKey);
        if (stop.Find("Cost")?.Object is { } cost)
        {
            cost.SetActive(!isUnlocked);
            cost.Get<Label>()!.Text = refusal == UnlockRefusal.None ? Points(_styles.CostFor(node)) : "<sprite name=\"lock\"> " + refusal switch
            {
                UnlockRefusal.ParentLocked => Host.Texts.Get("style_tree_not_yet"),
                UnlockRefusal.NotEnoughPoints => Points(_styles.CostFor(node)),
                _ => Why(refusal, node),
            };
            cost.Get<Label>()!.Tone = refusal == UnlockRefusal.None && node != _selected ? Tone.Yellow : Tone.OnPlateSecond;
        }

        if (stop.Find("Pips") is { } pips)
        {
            pips.Object.SetActive(isUnlocked);
            int rank = _styles.GetNodeRank(style, node.Attack);
            for (int i = 0; i < pips.ChildCount; i++)
            {
                pips.Children[i].Object.Get<Image>()?.Color = i < rank ? riddenColor : InterfaceStyle.Current.ColorOf(Tone.Ink);
            }
        }
    }

    private void ShowHeader(CombatStance style)
    {
        string name = Host.Texts.Get(style.DisplayNameKey);
        float needed = _styles.GetXpToNextLevel(style.StyleId), now = _styles.GetXp(style.StyleId);
        masteryText?.Text = IsViewedOwned
            ? $"{name}  ·  {Host.Texts.Get("style_tree_mastery")} <b>{_styles.GetLevel(style.StyleId)}/{_styles.GetMaxLevel(style.StyleId)}</b>"
            : $"{name}  ·  {Host.Texts.Get("style_tree_not_owned")}" + (CombatMastery < style.RequiredCombatMastery ? $"  ·  {Needs(style)}" : "");
        xpFill?.Object.SetActive(IsViewedOwned);
        xpFill?.Value = needed > 0f ? now / needed : 1f;
        xpText?.Text = !IsViewedOwned ? "" : needed > 0f ? Host.Texts.Get("style_tree_xp", values: [_interface.Number((int)(needed - now))]) : Host.Texts.Get("style_tree_xp_max");
        mannerText?.Text = Host.Texts.Get(style.DescriptionKey);
        pointsText?.Text = Points(_styles.GetAvailablePoints(style.StyleId));
        bool isEquipped = style.StyleId == _styles.EquippedStyleId, isUsable = _styles.IsUsable(style, CombatMastery);
        if (equipButton != null)
        {
            equipButton.Object.SetActive(!isEquipped);
            wornText?.Text = isEquipped ? $"<sprite name=\"check\"> {Host.Texts.Get("style_tree_equipped")}" : "";
            equipButton.Interactable = (isUsable || IsViewedPrinted) && !IsInCombat;
            equipLabel?.Text = IsViewedPrinted ? Host.Texts.Get("KIOSK_PHOTO") : !IsViewedOwned ? Host.Texts.Get("style_tree_not_owned")
                : IsInCombat ? Host.Texts.Get("style_tree_equip_blocked_combat") : isUsable ? Host.Texts.Get("style_tree_equip") : Needs(style);
        }

        if (respecButton != null)
        {
            respecButton.Interactable = _styles.Progress(style.StyleId) is { SpentPoints: > 0 };
            respecLabel?.Text = $"{Host.Texts.Get("style_tree_respec")}  <sprite name=\"Gem\"> {_styles.Config?.RespecCostDiamond}";
        }
    }

    private void ShowDetail(CombatStance style)
    {
        if (_selected is not { } node)
        {
            return;
        }

        bool isUnlocked = IsViewedOwned && _styles.IsNodeUnlocked(style, node.Attack);
        UnlockRefusal refusal = isUnlocked ? _styles.CanUpgrade(style, node.Attack) : _styles.CanUnlock(style, node.Attack);
        nodeNameText?.Text = Host.Texts.Get(node.Attack.DisplayNameKey);
        descriptionText?.Text = Host.Texts.Get(node.Attack.DescriptionKey);
        List<string> stats = [.. StatLines(node.Attack)];
        statLinesText?.Text = string.Join("  ·  ", stats);
        if (statLinesText != null && statLinesText.ContentWidth > statLinesText.Rectangle.Width)
        {
            // What it does beyond a plain blow is worth more than how hard it pushes.
            stats.RemoveAt(1);
            statLinesText.Text = string.Join(" · ", stats);
        }

        int rank = _styles.GetNodeRank(style, node.Attack);
        costText?.Text = isUnlocked
            ? $"{Host.Texts.Get("style_tree_rank")} <b>{rank}/{_styles.Config!.MaxNodeRank}</b> (+{ToPercent(rank * _styles.Config.DamageBonusPerNodeRank)} %)"
            : !IsViewedOwned && TeacherOf(style) is { } quest ? Host.Texts.Get("style_tree_taught", values: [Host.Texts.Get(quest.questId + "_TITLE", "Quest")])
            : $"{Host.Texts.Get("style_tree_mastery")} <b>{_styles.RequiredMasteryFor(node)}</b>";
        if (IsViewedOwned)
        {
            // What he gets for it in the very next fight.
            int cost = refusal != UnlockRefusal.None ? 0 : isUnlocked ? _styles.Config!.NodeRankCost : _styles.CostFor(node);
            costText?.Text += $"  ·  {EveryBlow(style, cost)}";
        }

        if (confirmButton != null && confirmLabel != null)
        {
            confirmButton.Interactable = refusal == UnlockRefusal.None;
            confirmLabel.Action = refusal == UnlockRefusal.None ? "Submit" : "";
            confirmLabel.Text = refusal != UnlockRefusal.None ? Why(refusal, node)
                : isUnlocked ? $"{Host.Texts.Get("style_tree_upgrade")}  ·  {Points(_styles.Config!.NodeRankCost)}" : $"{Host.Texts.Get("style_tree_unlock")}  ·  {Points(_styles.CostFor(node))}";
        }
    }

    /// <summary>The quest that ends with the style.</summary>
    private QuestSO? TeacherOf(CombatStance style) =>
        Host.Assets.KeysOf<QuestSO>().Select(key => Host.Assets.Get<QuestSO>(key)).FirstOrDefault(quest => quest is { comingSoon: false, reward: { } reward } && reward.styleRewardId == style.StyleId);

    /// <summary>How much harder all blows are, with what one more purchase would make of it.</summary>
    private string EveryBlow(CombatStance style, int more)
    {
        string now = ToPercent(_styles.DamageBonusFor(style.StyleId)), then = ToPercent(_styles.DamageBonusFor(style.StyleId, more));
        return Host.Texts.Get(now == then ? "style_tree_every_blow" : "style_tree_every_blow_then", values: [now, then]);
    }

    private static string ToPercent(float share) => (share * 100f).ToString("0", CultureInfo.InvariantCulture);

    private IEnumerable<string> StatLines(Attack attack)
    {
        yield return $"{Host.Texts.Get("style_tree_damage")} <b>×{attack.DamageMultiplier.ToString("0.##", Host.Texts.Language == 0 ? CultureInfo.InvariantCulture : s_comma)}</b>";
        yield return $"{Host.Texts.Get("style_tree_power")} <b>{Host.Texts.Get("style_tree_power_" + attack.Power.ToString().ToLowerInvariant())}</b>";
        if (attack.RangeMultiplier > 1f)
        {
            yield return $"{Host.Texts.Get("style_tree_range")} <b>×{attack.RangeMultiplier.ToString("0.##", Host.Texts.Language == 0 ? CultureInfo.InvariantCulture : s_comma)}</b>";
        }

        if (attack.HasSeveralHits)
        {
            yield return Host.Texts.Get("style_tree_hits", values: [attack.MultipleHits.Count]);
        }

        if (attack.IsKnockdownAttack)
        {
            yield return Host.Texts.Get("style_tree_knockdown");
        }

        if (attack.IsLungeAttack)
        {
            yield return Host.Texts.Get("style_tree_lunge");
        }
    }

    private string Points(int points) => Host.Texts.Get(points == 1 ? "style_tree_point" : "style_tree_points", values: [points]);

    private string Needs(CombatStance style) => Host.Texts.Get("style_tree_needs_mastery", values: [style.RequiredCombatMastery]);

    /// <summary>Why something can't be learned, as short as it fits on its stop.</summary>
    private string Why(UnlockRefusal refusal, CombatStyleTree.Node node) => refusal switch
    {
        UnlockRefusal.ParentLocked => Host.Texts.Get("style_tree_parent_locked"),
        UnlockRefusal.MasteryTooLow => $"{Host.Texts.Get("style_tree_mastery")} {_styles.RequiredMasteryFor(node)}",
        UnlockRefusal.NotEnoughPoints => Host.Texts.Get("style_tree_no_points"),
        UnlockRefusal.StyleNotOwned => Host.Texts.Get("style_tree_not_learned"),
        UnlockRefusal.NodeLocked => Host.Texts.Get("style_tree_node_locked"),
        UnlockRefusal.RankMaxed => Host.Texts.Get("style_tree_rank_max"),
        UnlockRefusal.Unreachable => Host.Texts.Get("style_tree_unreachable"),
        _ => Host.Texts.Get("style_tree_owned"),
    };

    /// <summary>Points are as rare as those for the character, so it asks as well.</summary>
    private void PurchaseSelected()
    {
        if (_viewed is not { } style || _selected is not { } node)
        {
            return;
        }

        bool isUnlocked = _styles.IsNodeUnlocked(style, node.Attack);
        if ((isUnlocked ? _styles.CanUpgrade(style, node.Attack) : _styles.CanUnlock(style, node.Attack)) == UnlockRefusal.None)
        {
            string cost = Points(isUnlocked ? _styles.Config!.NodeRankCost : _styles.CostFor(node));
            _uiRegistry.ShowConfirmation(Host.Texts.Get("style_tree_confirm", values: [Host.Texts.Get(node.Attack.DisplayNameKey), cost]), () => Purchase(style, node.Attack, isUnlocked), null);
        }
    }

    private void Purchase(CombatStance style, Attack attack, bool isUnlocked)
    {
        if (isUnlocked ? _styles.TryUpgrade(style, attack, out _) : _styles.TryUnlock(style, attack, out _))
        {
            _audio.PlaySFX(isUnlocked ? "Buy" : "LevelUp");
            _saves.SaveSoon();
        }
    }

    private void EquipViewedStyle()
    {
        if (IsViewedPrinted && !IsInCombat)
        {
            _screens.Visit(Screens.Kiosk, ShopPage.Gacha, Screens.Styles, _viewed!.StyleId);
            return;
        }

        if (_viewed is { } style && !IsInCombat && _styles.IsUsable(style, CombatMastery))
        {
            _styles.Equip(style.StyleId);
            _saves.SaveSoon();
            Refresh(style.StyleId);
            if (_selected != null)
            {
                ButtonOf(_selected)?.Focus();
            }
        }
    }

    /// <summary>Nobody pays for points that he hasn't spent.</summary>
    private void RespecViewedStyle()
    {
        if (_viewed is not { } style || _styles.Progress(style.StyleId) is not { SpentPoints: > 0 and var spent } || _styles.Config is not { RespecCostDiamond: var price })
        {
            return;
        }

        if (!_money.CanAfford(CurrencyType.Diamond, price))
        {
            _uiRegistry.ShowMessageDialog(Host.Texts.Get("STAT_RESET_NO_GOLD", values: [price]), null);
            return;
        }

        _uiRegistry.ShowConfirmation(Host.Texts.Get("STAT_RESET_CONFIRM", values: [spent, price]), () =>
        {
            if (_money.SpendCurrency(CurrencyType.Diamond, price))
            {
                _styles.Respec(style.StyleId);
                _saves.SaveSoon();
            }
        }, null);
    }
}
