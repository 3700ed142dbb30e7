/*
 * Lists the gangs that count as known, each with a place where somebody of it is now, and shows
 * all its grounds with their hours on the sheet. Choosing a line runs ShowGang, which keeps the
 * gang in _shown for ShowOnMap. That method picks one ground and hands it to Chosen, through which
 * PhoneController opens the map.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Gangs;
using Corvane.Game.Gangs.Territories;
using Corvane.Game.Kit.Decor;
using Corvane.Game.Town;

namespace Corvane.Game.UI.Phone;

/// <summary>Where the town's other gangs are at this hour, and where each is to be found at all.</summary>
public sealed class PhoneGangScheduleUI : PhoneApp
{
    private const string Headquarters = "hq";

    public List<GangProfileSO> profiles = [];
    public Emblem? detailEmblem;
    public Label? detailName;
    public Label? detailSchedule;
    public Button? mapButton;

    [Inject] private TownScenes _town = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private FactionServiceImpl _factions = null!;
    [Inject] private GangHangoutManager _hangouts = null!;

    /// <summary>
    /// The gang last put on the sheet, null before the first. It is separate from the private index
    /// of the same name in PhoneApp and isn't reset by Refresh.
    /// </summary>
    private GangProfileSO? _shown;

    /// <summary>Hears which place is to be shown on the map.</summary>
    internal Action<TownPlaces.Ground>? Chosen { get; set; }

    protected override void OnWake() => mapButton?.Clicked.Add(ShowOnMap);

    protected override void Fill()
    {
        foreach (GangProfileSO gang in profiles.Where(gang => _hangouts.IsKnown(gang.gangId)))
        {
            if (Add(() => ShowGang(gang)) is not { } entry)
            {
                // Add gives null when the list or its template is missing, which concerns the
                // whole list and not this gang, so the loop ends.
                return;
            }

            // The first ground with somebody there wins; null means nobody is at any of them.
            TownPlaces.Ground? now = GroundsOf(gang).FirstOrDefault(_hangouts.IsAnybodyAt);
            Mark(entry.GetBelow<Emblem>(), gang);
            Write(entry, "Name", gang.displayName);
            Write(entry, "Second", now != null ? Host.Texts.Get("PHONE_GANG_STATUS_NOW", values: [Kind(now), now.title]) : Host.Texts.Get("PHONE_NOT_AROUND"));
        }
    }

    /// <summary>With keys one has read the sheet already and goes on to the map.</summary>
    protected override void EnterSheet()
    {
        // The base calls this right after showing the entry, so _shown already is the pressed
        // gang. Without visible focus a press only opens the sheet, and mapButton leads on.
        if (IsFocusSeen)
        {
            ShowOnMap();
        }
    }

    /// <summary>Where they are, or will be next.</summary>
    private void ShowOnMap()
    {
        // A ground with somebody there counts 0, any other the periods until it is used: of two
        // empty ones, 2 and 1 periods away, the second is chosen. On a tie the first one wins, and
        // a gang without grounds gives null and opens nothing.
        if (_shown is { } gang && GroundsOf(gang).MinBy(ground => _hangouts.IsAnybodyAt(ground) ? 0 : _hangouts.PeriodsUntil(ground)) is { } ground)
        {
            Chosen?.Invoke(ground);
        }
    }

    private static void Mark(Emblem? emblem, GangProfileSO gang)
    {
        if (emblem != null)
        {
            (emblem.Sign, emblem.Color) = (gang.emblemSprite, gang.factionColor);
        }
    }

    private void ShowGang(GangProfileSO gang)
    {
        _shown = gang;
        Mark(detailEmblem, gang);
        detailName?.Text = gang.displayName;
        // Any other feeling adds no element, so Join leaves no blank line at the top.
        string[] feeling = _factions.FeelingOf(GangFactionMap.ToFaction(gang.gangId)) switch
        {
            GangFeeling.Friend => [Host.Texts.Get("PHONE_GANG_FRIEND")],
            GangFeeling.Enemy => [Host.Texts.Get("PHONE_GANG_ENEMY")],
            _ => [],
        };
        detailSchedule?.Text = string.Join("\n", feeling.Concat(GroundsOf(gang).Select(Describe)));
    }

    private string Describe(TownPlaces.Ground ground) => $"{Kind(ground)}: {ground.title}\n   {PhoneFormat.HoursOf(ground, _time.CurrentTimeOfDay, Host.Texts)}";

    private string Kind(TownPlaces.Ground ground) => Host.Texts.Get(ground.kind == Headquarters ? "PHONE_GANG_HQ" : "PHONE_GANG_HANGOUT");

    private IEnumerable<TownPlaces.Ground> GroundsOf(GangProfileSO gang) => _town.Places.gangs.Where(ground => ground.gang == gang.gangId);
}
