namespace Corvane.Game.Minigames.Clapping;

/// <summary>
/// A clap that runs along a row of people and back. Each counts on as it reaches him; on four nobody claps, and whoever does
/// is out. The last one has won.
/// </summary>
public sealed class ClapRow(IEnumerable<string> people, string player, string leader)
{
    private const int Forbidden = 4;

    /// <summary>How often the leader keeps his hands still when only he and the player are left.</summary>
    private const int Nerve = 1;

    private readonly List<string> _people = [.. people];
    private int _at, _way = 1, _nerve = Nerve;

    public int Count { get; private set; } = 1;

    /// <summary>Whom the clap has reached.</summary>
    public string Current => _people[_at];

    public bool IsPlayersTurn => Current == player;

    public bool IsForbidden => Count == Forbidden;

    /// <summary>Whether only the player and the leader are left.</summary>
    public bool IsDuel => _people.Count == 2;

    public bool HasWon => _people is [var last] && last == player;

    public bool IsOver => _people.Count == 1 || !_people.Contains(player);

    /// <summary>Whether somebody whom the game plays claps now: he forgets himself on four, unless he is the leader and still has the nerve.</summary>
    public bool Claps => !IsForbidden || Current != leader || (IsDuel && _nerve <= 0);

    /// <summary>Whether it was right to clap, or to keep still.</summary>
    public bool IsRight(bool hasClapped) => hasClapped != IsForbidden;

    /// <summary>The clap goes on. Whoever kept still on four begins anew.</summary>
    public void GoOn()
    {
        if (IsForbidden)
        {
            _nerve -= IsDuel && Current == leader ? 1 : 0;
            Count = 1;
            return;
        }

        Count++;
        Step();
    }

    /// <summary>After a mistake they count from one again. Whoever is out leaves it to his neighbour.</summary>
    public void Restart(bool isOut)
    {
        Count = 1;
        if (isOut)
        {
            _people.RemoveAt(_at);
            _at = Math.Clamp(_way > 0 ? _at : _at - 1, 0, Math.Max(0, _people.Count - 1));
        }
    }

    private void Step()
    {
        _way = _at + _way < 0 || _at + _way >= _people.Count ? -_way : _way;
        _at = Math.Clamp(_at + _way, 0, _people.Count - 1);
    }
}
