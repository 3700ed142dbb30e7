using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Friends.Sparring;
using Corvane.Game.Gangs.Brawls;
using Corvane.Game.Gangs.Territories;
using Corvane.Game.Minigames.Ring;
using Corvane.Game.Minigames.Songs;
using Corvane.Game.Minigames.Till;

namespace Corvane.Soak.Friends;

/// <summary>What work and wins bring, as the game itself pays them.</summary>
internal sealed class Pay(Host host)
{
    private const double Between = 1.25;

    private readonly BoxingArenaController _ring = new();
    private readonly Chance _chance = new(11);
    private readonly List<SchoolData> _yards = ReadYards(host);

    /// <summary>What a corner and a friendly match bring of a level, and the title of a tournament and a song.</summary>
    public float Corner { get; } = new TerritoryBrawlTrigger().winXpLevelFraction;

    public float Match { get; } = host.Assets.Get<SparringConfigSO>("sparring")!.winXpLevelFraction;

    public float Song { get; } = new RhythmGameManager().xpPercentPerSong / 100f;

    public float Title => _ring.championXpPercent / 100f;

    public int TitleGold => _ring.championGold;

    /// <summary>What so many seconds at the till earn. Customers come as they do in the game; somebody reckons, and lays out note by note.</summary>
    public int ForShift(double seconds, bool isFirst)
    {
        (double thinks, double note, float right) = isFirst ? (2.9, 0.72, 0.86f) : (2.7, 0.64, 0.97f);
        var shift = new CashierShift(_chance);
        for (double time = 0.0; time < seconds;)
        {
            shift.Call();
            time += thinks + Between;
            int rest = _chance.Happens(right) ? shift.Change : shift.Change - CashierShift.Notes[0];
            for (int i = CashierShift.Notes.Count - 1; i >= 0; i--)
            {
                for (; rest >= CashierShift.Notes[i]; rest -= CashierShift.Notes[i])
                {
                    shift.Add(CashierShift.Notes[i]);
                    time += note;
                }
            }

            shift.Submit();
        }

        return shift.Wage;
    }

    /// <summary>Another school's yard: they take turns.</summary>
    public (int Gold, int Experience) ForYard(int number) => _yards[number % _yards.Count] is var yard ? (yard.moneyReward, yard.xpReward) : default;

    private static List<SchoolData> ReadYards(Host host)
    {
        SceneObject box = host.World.Copy(host.Assets.Get<Template>("places/letter-box")!, active: false);
        List<SchoolData> yards = [.. box.GetBelow<BrawlSchoolSystem>(true)!.schools];
        box.Destroy();
        return yards;
    }
}
