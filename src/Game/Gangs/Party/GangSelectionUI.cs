using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Game.Characters;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;

namespace Corvane.Game.Gangs.Party;

/// <summary>
/// The gang's photograph. The player stands in the middle, up to four friends beside him; who could come as well waits below.
/// Each change counts at once.
/// </summary>
public sealed class GangSelectionUI : Component
{
    /// <summary>By how much those who could come along jump when somebody chooses an empty place.</summary>
    private const float Jump = 9f;

    private const float Gap = 7f;

    public Button? backBtn;
    public Rectangle? availableAlliesContainer;
    public AssetKey<Template> allyButtonTemplate;
    public List<PartySlot> partySlots = [];

    /// <summary>Whoever is played.</summary>
    public Image? figure;
    public Label? countText;

    /// <summary>Stands in place of an empty strip.</summary>
    public Label? noteText;

    [Inject] private GameManager _game = null!;
    [Inject] private Screens _screens = null!;
    [Inject] private GangManager _gang = null!;
    [Inject] private Companions _companions = null!;
    [Inject] private CharacterManager _characters = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private UserInterface _interface = null!;

    private readonly List<AllyButton> _friends = [];

    protected override void OnWake()
    {
        backBtn?.Clicked.Add(() => _screens.Close(Screens.Party));
        foreach (PartySlot slot in partySlots)
        {
            slot.Get<Button>()?.Clicked.Add(() => Choose(slot));
        }
    }

    protected override void OnEnable()
    {
        _game.SetPaused(true);
        Host.Texts.LanguageChanged += Translate;
        if (figure != null && _characters.GetCurrentCharacter() is { } played)
        {
            figure.PictureName = PartySlot.Photo + played.characterSprite;
        }

        Show(null);
        First(0)?.Focus();
    }

    protected override void OnDisable()
    {
        _game.SetPaused(false);
        Host.Texts.LanguageChanged -= Translate;
    }

    private void Translate(int language) => Show(null);

    private void Show(CharacterBaseStats? isNew)
    {
        List<CharacterBaseStats> party = _gang.GetAllCharactersInUIParty();
        CharacterBaseStats[] free = [.. _gang.GetAvailableAllies().Where(who => !party.Contains(who) && !_companions.IsGone(who))];
        for (int i = 0; i < partySlots.Count; i++)
        {
            CharacterBaseStats? who = i < party.Count ? party[i] : null;
            partySlots[i].Show(who, who != null && who == isNew, who == null ? null : _gang.Insists(who) ? "PARTY_ANYWAY" : _companions.ComesLater(who) ? "PARTY_LATER" : null,
                who == null ? free.Length > 0 : !_gang.Insists(who));
        }

        countText?.Text = Host.Texts.Get("PARTY_COUNT", values: [party.Count, GangManager.PartySlots]);
        _friends.ForEach(static friend => friend.Object.Destroy());
        _friends.Clear();
        foreach (CharacterBaseStats who in free)
        {
            if (availableAlliesContainer == null || Host.Assets.Get(allyButtonTemplate) is not { } template)
            {
                return;
            }

            AllyButton friend = World.Copy(template, availableAlliesContainer, active: true).Get<AllyButton>()!;
            friend.Show(who, party.Count < GangManager.PartySlots);
            var card = (Rectangle)friend.Transform;
            card.Width = MathF.Min(card.Width, availableAlliesContainer.Width / free.Length - Gap);
            friend.Get<Button>()!.Clicked.Add(() => TakeAlong(who));
            _friends.Add(friend);
        }

        Link([.. _friends.Select(static friend => friend.Get<Button>()!)]);
        Link([.. partySlots.Select(static slot => slot.Get<Button>()!)]);
        noteText?.Text = _friends.Count > 0 ? "" : Host.Texts.Get(party.Count > 0 ? "PARTY_ALL" : "PARTY_NOBODY");
    }

    /// <summary>Left and right stay among those who wait, or in the picture: what a key does to one of them it undoes to the other.</summary>
    private static void Link(Button[] row)
    {
        row = [.. row.Where(static button => button.Interactable)];
        for (int i = 0; i < row.Length; i++)
        {
            (row[i].ToLeft, row[i].ToRight) = (row[(i + row.Length - 1) % row.Length], row[(i + 1) % row.Length]);
        }
    }

    private void TakeAlong(CharacterBaseStats who)
    {
        int index = _friends.FindIndex(friend => friend.Character == who);
        if (_gang.AddCharacterToUIParty(who))
        {
            _audio.PlaySFX(_gang.IsUIPartyFull ? "Shutter" : "Cloth");
            Show(who);
            Focus(index);
        }
    }

    /// <summary>Whoever stands there goes home. For an empty place one chooses below who comes.</summary>
    private void Choose(PartySlot slot)
    {
        if (slot.Character is not { } who)
        {
            _friends.ForEach(static friend => friend.Transform.Punch(new Vector3(0f, Jump, 0f), 0.3f));
            Focus(0);
        }
        else if (_gang.RemoveCharacterFromUIParty(who))
        {
            _audio.PlaySFX("Cloth");
            Show(null);
            if (_interface.IsFocusSeen)
            {
                (partySlots.FindLast(static other => other.Character != null)?.Get<Button>() ?? _friends.FirstOrDefault()?.Get<Button>())?.Focus();
            }
        }
    }

    private void Focus(int index)
    {
        if (_interface.IsFocusSeen)
        {
            First(index)?.Focus();
        }
    }

    /// <summary>The next one in the strip, else somebody in the picture who may be sent home.</summary>
    private Button? First(int index) => _friends.Count > 0 ? _friends[Math.Clamp(index, 0, _friends.Count - 1)].Get<Button>()
        : partySlots.Find(slot => slot.Character is { } who && !_gang.Insists(who))?.Get<Button>() ?? backBtn;
}
