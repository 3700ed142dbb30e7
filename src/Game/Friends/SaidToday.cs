using Corvane.Game.Core;
using Corvane.Game.Save;

namespace Corvane.Game.Friends;

/// <summary>What has been said since the morning: nobody is heard saying the same thing twice in a day.</summary>
public sealed class SaidToday
{
    private readonly TimeManager _time;
    private readonly HashSet<(string Talk, string When)> _said = [];
    private int _day;

    public SaidToday(TimeManager time, SaveSystemManager saves)
    {
        _time = time;

        // Another game: other people, other days.
        saves.OnReloadFromSave += _said.Clear;
    }

    /// <summary>Whether he hasn't said it yet. From now on he has.</summary>
    public bool IsNew(string talk, string when)
    {
        if (_day != _time.CurrentDay)
        {
            _day = _time.CurrentDay;
            _said.Clear();
        }

        return _said.Add((talk, when));
    }
}
