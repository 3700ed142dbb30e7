using Corvane.Game.Fighters.Bosses;

namespace Corvane.Game.Quests.World;

/// <content>What is called out over the fight.</content>
public sealed partial class QuestObject
{
    /// <summary>Blows hail faster than anybody can remark on them.</summary>
    private const double SecondsBetweenRemarks = 5.0;

    private static readonly string[] s_times = ["first_", "second_", "third_"];

    private readonly Dictionary<string, int> _moments = [];
    private int _remarks;
    private double _remarkedAt;
    private float _health;

    /// <summary>What a leader does is remarked on: the first times in words of their own, if there are any.</summary>
    private void Watch(BossAI leader) => leader.OnMoment += moment =>
    {
        int times = _moments.GetValueOrDefault(moment);
        _moments[moment] = times + 1;
        if (Step.Moment.Length == 0 && Calls.Length > 0 && (times >= s_times.Length || !Say(s_times[times] + moment)))
        {
            Say(moment);
        }
    };

    private void CallStart() => Call(_goesOn ? "goes_on" : "start");

    private bool Has(string moment) => Calls.Length > 0 && _talks.LinesOf(Calls, moment).Any();

    private void Call(string moment)
    {
        if (Step.Moment.Length == 0)
        {
            Say(moment);
        }
    }

    /// <summary>The same people may fall in two fights of one story, and nobody says the same to both.</summary>
    private void CallOnceADay(string moment)
    {
        if (Step.Moment.Length == 0)
        {
            _talks.SayFresh(Calls, moment, days: 1);
        }
    }

    /// <summary>Somebody remarks on what the player has to take, each line once.</summary>
    private void RemarkOnBlows()
    {
        float health = _players.PlayerManager?.Stats?.CurrentHealth ?? 0f;
        bool isHurt = _fights.IsCombatModeEnabled && health < _health;
        _health = health;
        if (!isHurt || Calls.Length == 0 || Time.Now - _remarkedAt < SecondsBetweenRemarks)
        {
            return;
        }

        string moment = Step.Moment.Length > 0 ? Step.Moment : "first_blow_taken";
        if (_remarks < _talks.LinesOf(Calls, moment).Count())
        {
            Say(moment);
            _remarks++;
            _remarkedAt = Time.Now;
        }
    }
}
