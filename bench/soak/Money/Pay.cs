using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Friends.Sparring;
using Corvane.Game.Gangs.Brawls;
using Corvane.Game.Gangs.Territories;
using Corvane.Game.Minigames.Exam;
using Corvane.Game.Minigames.Ring;
using Corvane.Game.Minigames.Songs;
using Corvane.Game.Minigames.Till;

namespace Corvane.Soak.Money;

/// <summary>What work and wins bring, as the game itself pays them.</summary>
internal sealed class Pay(Host host)
{
    private const double Between = 1.25;

    private readonly BoxingArenaController _ring = new();
    private readonly Chance _chance = new(11);
    private readonly int _bestMark = ReadBestMark(host);
    private readonly Purses _purses = host.Services.Resolve<Purses>()!;
    private readonly List<SchoolData> _yards = ReadYards(host);

    /// <summary>What a corner and a friendly match bring of a level, and the title of a tournament and a song.</summary>
    public float Corner { get; } = new TerritoryBrawlTrigger().winXpLevelFraction;

    public float Match { get; } = host.Assets.Get<SparringConfigSO>("sparring")!.winXpLevelFraction;

    public float Song { get; } = new RhythmGameManager().xpPercentPerSong / 100f;

    public float Title => _ring.championXpPercent / 100f;

    /// <summary>What a paper pays to whoever knows everything.</summary>
    public int ForPaper() => _purses.TakePaper() ? _bestMark : 0;

    /// <summary>
    /// One shift, until there is nothing left for wages. Customers come as they do in the game; somebody reckons, and lays out note by note.
    /// </summary>
    public (int Gold, double Seconds) ForShift(bool isFirst)
    {
        (double thinks, double note, float right) = isFirst ? (2.9, 0.72, 0.86f) : (2.7, 0.64, 0.97f);
        var shift = new CashierShift(_chance);
        int purse = _purses.WageLeft;
        double time = 0.0;
        while (shift.Wage < purse)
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

        _purses.NoteWage(host.World.Find<TimeManager>()!.CurrentDay, Purses.DailyWage);
        return (purse, time);
    }

    /// <summary>What the title of the ring pays today.</summary>
    public int ForTitle()
    {
        int gold = _purses.HasTitle ? _ring.championGold : 0;
        _purses.TakeTitle();
        return gold;
    }

    /// <summary>Another school's yard: they take turns.</summary>
    public (int Gold, int Experience) ForYard(int number) => _yards[number % _yards.Count] is var yard ? (yard.moneyReward, yard.xpReward) : default;

    private static int ReadBestMark(Host host)
    {
        SceneObject desk = host.World.Copy(host.Assets.Get<Template>("ui/exam")!, active: false);
        int gold = desk.GetBelow<SchoolExamController>(true)!.rewardSS.gold;
        desk.Destroy();
        return gold;
    }

    private static List<SchoolData> ReadYards(Host host)
    {
        SceneObject box = host.World.Copy(host.Assets.Get<Template>("places/letter-box")!, active: false);
        List<SchoolData> yards = [.. box.GetBelow<BrawlSchoolSystem>(true)!.schools];
        box.Destroy();
        return yards;
    }
}
