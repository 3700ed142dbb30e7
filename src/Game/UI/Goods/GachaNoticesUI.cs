/*
 * Fills the labels beside the booth with four things: the share of each kind of print, the two
 * pity thresholds, what the pools hold, and the latest pulls. Write rebuilds them together from
 * the booth's pool and history, once on enabling and again on a language change while the
 * component is enabled. It does not listen for pulls, so a new one shows up only after the next of
 * these two events.
 */
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Styles;
using Corvane.Game.Kiosk;
using Corvane.Game.Things.Clothes;

namespace Corvane.Game.UI.Goods;

/// <summary>What hangs beside the booth: how often each kind of print comes, and the last ones.</summary>
public sealed class GachaNoticesUI : Component
{
    private const int Lines = 10;

    public Label? namesText;
    public Label? ratesText;
    public Label? sureText;

    /// <summary>Everything that can be on a print, by its name.</summary>
    public Label? whichText;
    public Label? historyText;

    [Inject] private GachaDraw _booth = null!;
    [Inject] private SkinManager _wardrobe = null!;
    [Inject] private StyleMasteryService _styles = null!;
    [Inject] private UserInterface _interface = null!;

    protected override void OnEnable()
    {
        Host.Texts.LanguageChanged += Translate;
        Write();
    }

    protected override void OnDisable() => Host.Texts.LanguageChanged -= Translate;

    private void Translate(int language) => Write();

    /// <summary>
    /// Kinds that share a text key become one line with their shares added: 0.02 and 0.03 under one
    /// key read as 5 percent with one decimal. The CHANCES_ALL_YOURS mark is added only if no kind
    /// in the group has news. Names and rates go to two labels out of the same array, which keeps
    /// their rows level.
    /// </summary>
    private void Write()
    {
        (string Key, string Name, float Share)[] lines = [.. _booth.GetShares().Where(static line => line.Share > 0f).GroupBy(line => KeyOf(line.Kind))
            .Select(group => (group.Key, Host.Texts.Get(group.Key) + (group.Any(line => _booth.HasNews(line.Kind)) ? "" : " " + Host.Texts.Get("CHANCES_ALL_YOURS")), group.Sum(static line => line.Share)))];
        namesText?.Text = string.Join('\n', lines.Select(static line => line.Name));
        ratesText?.Text = string.Join('\n', lines.Select(line => Percent(line.Share)));
        sureText?.Text = Host.Texts.Get("CHANCES_SURE", values: [_booth.Pool.srPityThreshold, _booth.Pool.ssrPityThreshold]);
        whichText?.Text = string.Join('\n', _booth.Pool.Kinds.Where(static kind => kind is { IsAmount: false, Share: > 0f })
            .Select(kind => $"<b>{Host.Texts.Get(KeyOf(kind))}</b>  {Host.Texts.Get("CHANCES_WHICH", values: [string.Join(", ", kind.Pool.Select(NameOf))])}"));
        // Takes the end of the stored list and turns it round: of 25 entries the 25th comes first
        // and the 16th last.
        PullEntry[] last = [.. _booth.GetHistory().entries.TakeLast(Lines).Reverse()];
        historyText?.Text = last.Length == 0 ? Host.Texts.Get("ALBUM_EMPTY") : string.Join('\n', last.Select(Describe));
    }

    private string Percent(float share) => _interface.Number(share * 100f, "0.0") + "%";

    /// <summary>
    /// The enum member's name is part of the text key, so renaming a member also changes the key
    /// that is looked up.
    /// </summary>
    private static string KeyOf(PrintKind kind) => kind.Type switch
    {
        GachaRewardType.COSTUME when kind.Tier == GachaTier.SSR => "CHANCES_COSTUME_RARE",
        _ => "CHANCES_" + kind.Type,
    };

    private string NameOf(Asset prize)
    {
        string name = prize switch
        {
            CostumeSO costume => costume.GetDisplayName(Host.Texts),
            CombatStance style => Host.Texts.Get(style.DisplayNameKey),
            CharacterBaseStats friend => friend.characterName,
            _ => prize.Name,
        };
        return prize is CostumeSO && !_booth.IsWanted(prize) ? Host.Texts.Get("CHANCES_YOURS", values: [name]) : name;
    }

    private string Describe(PullEntry print)
    {
        string tier = print.tier switch { "SSR" => "<color=#8A5A00><b>SSR</b></color>", "SR" or "R" => $"<color=#7A2FB0><b>{print.tier}</b></color>", _ => "–" };
        // The history keeps the type and the prize as text. A costume or style that can't be found
        // by its stored name is shown by that name instead.
        string what = print.type switch
        {
            nameof(GachaRewardType.COSTUME) => _wardrobe.Library.FindById(print.name)?.GetDisplayName(Host.Texts) ?? print.name,
            nameof(GachaRewardType.COMBAT_STYLE) => _styles.Catalog?.Resolve(print.name) is { } style ? Host.Texts.Get(style.DisplayNameKey) : print.name,
            nameof(GachaRewardType.EXP) => Host.Texts.Get("PHOTO_XP", values: [_interface.Number(print.qty)]),
            nameof(GachaRewardType.GOLD) => $"<sprite name=\"Money\"> {_interface.Number(print.qty)}",
            nameof(GachaRewardType.DIAMOND) => $"<sprite name=\"Gem\"> {_interface.Number(print.qty)}",
            _ => print.name,
        };
        return $"<b>#{print.index}</b>   {tier}   {what}";
    }
}
