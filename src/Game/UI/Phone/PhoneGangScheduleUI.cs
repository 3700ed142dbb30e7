using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Gangs;
using Corvane.Game.Kit.Decor;
using Corvane.Game.Town;

namespace Corvane.Game.UI.Phone;

/// <summary>Where the town's other gangs are at this hour, and where each is to be found at all.</summary>
public sealed class PhoneGangScheduleUI : PhoneApp
{
    private const string Headquarters = "hq", Now = "#196B36", Later = "#6B5B4B";

    public List<GangProfileSO> profiles = [];
    public Emblem? detailEmblem;
    public Label? detailName;
    public Label? detailSchedule;

    [Inject] private TownScenes _town = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private FactionServiceImpl _factions = null!;

    protected override void Fill()
    {
        foreach (GangProfileSO gang in profiles)
        {
            if (Add(() => ShowGang(gang)) is not { } entry)
            {
                return;
            }

            TownPlaces.Ground? now = GroundsOf(gang).FirstOrDefault(IsActiveNow);
            Mark(entry.GetBelow<Emblem>(), gang);
            Write(entry, "Name", gang.displayName);
            Write(entry, "Second", now != null ? Host.Texts.Get("PHONE_GANG_STATUS_NOW", values: [Kind(now), now.title]) : Host.Texts.Get("PHONE_NOT_AROUND"));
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
        Mark(detailEmblem, gang);
        detailName?.Text = gang.displayName;
        string[] feeling = _factions.FeelingOf(GangFactionMap.ToFaction(gang.gangId)) switch
        {
            GangFeeling.Friend => [Host.Texts.Get("PHONE_GANG_FRIEND")],
            GangFeeling.Enemy => [Host.Texts.Get("PHONE_GANG_ENEMY")],
            _ => [],
        };
        detailSchedule?.Text = string.Join("\n", feeling.Concat(GroundsOf(gang).Select(Describe)));
    }

    private string Describe(TownPlaces.Ground ground)
    {
        string hours = string.Join(", ", ground.when.Select(period => $"<color={(IsNow(period) ? Now : Later)}>{Host.Texts.Get("TIME_" + period.ToUpperInvariant())}</color>"));
        return $"{Kind(ground)}: {ground.title}\n   {hours}";
    }

    private string Kind(TownPlaces.Ground ground) => Host.Texts.Get(ground.kind == Headquarters ? "PHONE_GANG_HQ" : "PHONE_GANG_HANGOUT");

    private bool IsActiveNow(TownPlaces.Ground ground) => ground.when.Any(IsNow);

    private bool IsNow(string period) => period.Equals(_time.CurrentTimeOfDay.ToString(), StringComparison.OrdinalIgnoreCase);

    private IEnumerable<TownPlaces.Ground> GroundsOf(GangProfileSO gang) => _town.Places.gangs.Where(ground => ground.gang == gang.gangId);
}
