/*
 * Runs a conversation among waiters by handing the telling round in turns. The constructor joins
 * two, and a third may join while HasRoom is true. GoOn, called repeatedly, does nothing until the
 * turn is over, then moves on the teller and gives everybody a new clip, or breaks up the chat
 * once its time has passed. Join and Leave keep the list and each waiter's Chat in step.
 */
using Corvane.Engine;

namespace Corvane.Game.Social;

/// <summary>Two or three who wait talk with each other: one tells, the others listen, and then it is somebody else's turn.</summary>
internal sealed class Chat
{
    public const int Most = 3;

    private const float LeastTurn = 3.5f, MostTurn = 7f, Least = 12f, Longest = 26f;

    private static readonly string[] s_tells = ["chat_speaker_1", "chat_speaker_2"], s_listens = ["chat_listener_1", "chat_listener_2", "stand_folded", "stand_hips"];

    private readonly Host _host;
    private readonly List<Waiter> _who = new(Most);
    private readonly double _ends;
    private double _turnEnds;
    /// <summary>
    /// No teller until the first GoOn, which raises -1 to 0, so whoever joined first begins.
    /// </summary>
    private int _teller = -1, _turns;

    public Chat(Host host, Waiter first, Waiter second)
    {
        _host = host;
        _ends = host.Time.Now + host.ShowChance.Between(Least, Longest);
        Join(first);
        Join(second);
    }

    public bool HasRoom => _who.Count < Most;

    public void Join(Waiter one)
    {
        // Leaves his former chat first, so that he is never listed in two.
        one.Chat?.Leave(one);
        one.Chat = this;
        _who.Add(one);
        one.Show(_host.Animation.ClipOf(s_listens[(_who.Count + _turns) % s_listens.Length]));
    }

    /// <summary>Whoever is left alone has nobody to talk with.</summary>
    public void Leave(Waiter one)
    {
        if (_who.Remove(one))
        {
            one.Chat = null;
            // Ends the turn, so the next GoOn picks a teller from those who remain.
            _turnEnds = 0.0;
            if (_who is [var last])
            {
                _who.Clear();
                last.Chat = null;
            }
        }
    }

    /// <summary>Whom somebody looks at: who tells looks at those who listen by turns.</summary>
    public Waiter PartnerOf(Waiter one) => _teller >= 0 && _teller < _who.Count && _who[_teller] != one ? _who[_teller] : _who[(_who.IndexOf(one) + 1 + _turns % (_who.Count - 1)) % _who.Count];

    public bool Tells(Waiter one) => _teller >= 0 && _teller < _who.Count && _who[_teller] == one;

    public void GoOn()
    {
        double now = _host.Time.Now;
        if (now < _turnEnds)
        {
            return;
        }

        if (now >= _ends)
        {
            while (_who.Count > 0)
            {
                // With three, the second call empties the list, since Leave also lets the last one
                // go.
                Leave(_who[^1]);
            }

            return;
        }

        _turnEnds = now + _host.ShowChance.Between(LeastTurn, MostTurn);
        _teller = (_teller + 1) % _who.Count;
        _turns++;
        for (int i = 0; i < _who.Count; i++)
        {
            string[] acts = i == _teller ? s_tells : s_listens;
            // Adding i gives neighbouring listeners different clips: on turn 1 of three, listeners
            // 1 and 2 take entries 2 and 3.
            _who[i].Show(_host.Animation.ClipOf(acts[(_turns + i) % acts.Length]));
        }
    }
}
