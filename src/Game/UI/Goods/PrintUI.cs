/*
 * Shows one GachaReward in two states: Hang puts up its picture in the dark colours and without a
 * name, Develop adds name, tier and the colours of its tier. Both go through Put for the picture
 * and Paint for the colours. The dark colours are those the graphics have when OnWake runs, so it
 * has to come before either call.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Kiosk;
using Corvane.Game.Kit.Decor;
using Corvane.Game.Things.Clothes;

namespace Corvane.Game.UI.Goods;

/// <summary>A print: dark as long as nobody has put the lamp on it, then in the colours of what it is worth.</summary>
public sealed class PrintUI : Component
{
    private static readonly (Color Color, Color Lower, Color Dots)
        s_rarest = (Color.Parse("F6C344"), Color.Parse("F2A33A"), Color.Parse("E8733A")),
        s_rare = (Color.Parse("E3D3F2"), Color.Parse("C9A8E8"), Color.Parse("B78BDD")),
        s_plain = (Color.Parse("A9CDD2"), Color.Parse("7FAAB4"), Color.Parse("8FB9C2")),
        s_onSheet = (Color.Parse("5B4C42"), Color.Parse("453830"), Color.Parse("4E4138"));

    public Graphic? paper;
    public Halftone? ground;
    public Image? picture;
    public Label? nameText;
    public Label? tierText;

    /// <summary>Whether it lies among others, where only what is rare has colours, on its frame too.</summary>
    public bool isOnSheet;

    [Inject] private UserInterface _interface = null!;
    [Inject] private SkinManager _wardrobe = null!;

    /// <summary>
    /// Kept because Paint overwrites the graphics' own colours, and Hang needs them back when a
    /// print is used again.
    /// </summary>
    private (Color Paper, Color Ground, Color Lower, Color Dots, Color Picture) _dark;

    public void Hang(GachaReward reward)
    {
        Put(reward);
        nameText?.Text = "";
        Paint(_dark.Paper, (_dark.Ground, _dark.Lower, _dark.Dots), _dark.Picture);
    }

    public void Develop(GachaReward reward)
    {
        Put(reward);
        nameText?.Text = Describe(reward);
        // The comparison relies on rarer tiers having smaller values: SSR, SR and R are named,
        // whatever comes after R gets no mark.
        tierText?.Text = reward.tier <= GachaTier.R ? reward.tier.ToString() : "";
        (Color Color, Color Lower, Color Dots) ink = reward.tier switch { GachaTier.SSR => s_rarest, GachaTier.SR or GachaTier.R => s_rare, _ => isOnSheet ? s_onSheet : s_plain };
        nameText?.Tone = isOnSheet && reward.tier > GachaTier.R ? Tone.Paper : Tone.Ink;
        // Off the sheet the paper is the same for each tier. On it, a common print gets dark paper
        // with a light name, and a rare one takes its ink's first colour for the paper too.
        Paint(!isOnSheet ? Color.Parse("FFFDF6") : reward.tier > GachaTier.R ? Color.Parse("2B2420") : ink.Color, ink, Color.White);
    }

    protected override void OnWake() =>
        _dark = (paper?.Color ?? default, ground?.Color ?? default, ground?.Lower ?? default, ground?.DotColor ?? default, picture?.Color ?? default);

    private void Put(GachaReward reward)
    {
        bool isPerson = reward.rewardObject is CostumeSO { category: CostumeType.FULL_COSTUME } or CharacterBaseStats;
        // The order of the cases matters. A full costume skips its icon and gets a photograph, as
        // does a costume that has no icon. A reward without a known object falls through to its
        // type, with a star for the rest.
        picture?.Picture = _interface.Picture(reward.rewardObject switch
        {
            CostumeSO { itemIcon: { } icon } when !isPerson => icon.Name,
            CostumeSO costume => _wardrobe.GetPhotograph("print", costume),
            CharacterBaseStats friend => "print-" + friend.characterSprite,
            CombatStance => "gloves",
            _ => reward.rewardType switch { GachaRewardType.GOLD => "coin", GachaRewardType.DIAMOND => "gem", _ => "star" },
        });
        // People hang from the top in a tall 300 by 380 frame; things sit in the middle at 170 by
        // 170.
        picture?.Put(isPerson ? Pin.Top : Pin.Center, 0f, isPerson ? 4f : 0f, isPerson ? 300f : 170f, isPerson ? 380f : 170f);
    }

    /// <summary>
    /// A stance with a quantity above 1 must be caught before the plain one, so that 5 of it reads
    /// as practice with its number and a single one by name alone.
    /// </summary>
    private string Describe(GachaReward reward) => reward.rewardObject switch
    {
        CostumeSO costume => costume.GetDisplayName(Host.Texts),
        CharacterBaseStats friend => friend.characterName,
        CombatStance style when reward.quantity > 1 => Host.Texts.Get("PHOTO_PRACTICE", values: [Host.Texts.Get(style.DisplayNameKey), _interface.Number(reward.quantity)]),
        CombatStance style => Host.Texts.Get(style.DisplayNameKey),
        _ => reward.rewardType == GachaRewardType.EXP ? Host.Texts.Get("PHOTO_XP", values: [_interface.Number(reward.quantity)]) : _interface.Number(reward.quantity),
    };

    private void Paint(Color sheet, (Color Color, Color Lower, Color Dots) ink, Color image)
    {
        paper?.Color = sheet;
        if (ground != null)
        {
            (ground.Color, ground.Lower, ground.DotColor) = ink;
        }

        picture?.Color = image;
    }
}
