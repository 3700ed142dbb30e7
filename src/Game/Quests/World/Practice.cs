using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Core.Audio;

namespace Corvane.Game.Quests.World;

/// <summary>
/// Somebody who plays a game of signs with the player: when he whistles, nobody may stay where he stands. Who has rolled
/// away in each round may talk to him, and the step is done.
/// </summary>
public sealed class Practice : QuestPerson
{
    private const float PlaysWithin = 8f, Field = 10f, FriendsWithin = 7f;

    /// <summary>A roll counts that begins so soon after the breath before a whistle.</summary>
    private const double Soonest = 0.05, Latest = 1.05;
    private const int MostTickets = 5;
    private const float RulesFor = 3.5f, ShortestPause = 1.2f, LongestPause = 3f, BeforeNext = 1.3f;

    /// <summary>The signs of each round: one sound, or several with a space between.</summary>
    public List<string> rounds = [];
    public ClipTransition? sign;

    /// <summary>What those who play along do at the sign.</summary>
    public ClipTransition? leap;

    [Inject] private AudioManager _audio = null!;

    private readonly List<QuestPerson> _friends = [];
    private Routine? _game;
    private double _signAt = double.NegativeInfinity;
    private bool _wasRolling, _hasWon;

    /// <summary>Whether he has whistled, and there is still time to go.</summary>
    public bool IsCalling => Time.Now - _signAt is > 0.0 and < Latest;

    /// <summary>How often he has whistled.</summary>
    public int Signs { get; private set; }

    public bool IsPlaying => _game is { IsRunning: true };

    protected override bool IsOpen() => _hasWon && base.IsOpen();

    protected override void OnFrame()
    {
        base.OnFrame();
        if (!IsPlaying && !_hasWon && !Step.IsToCome && IsPlayerWithin(PlaysWithin))
        {
            _game = Run(Play());
        }
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        _game?.Stop();
        _signAt = double.NegativeInfinity;
    }

    private IEnumerator Play()
    {
        Step.Say("rules");
        yield return Wait.Seconds(RulesFor);
        int tickets = 0;
        for (int round = 0; round < rounds.Count;)
        {
            yield return Wait.Seconds(Host.Chance.Between(ShortestPause, LongestPause));

            // Some rolls lead far away.
            yield return Wait.Until(() => IsPlayerWithin(Field));

            bool isFree = true;
            foreach (string sound in rounds[round].Split(' '))
            {
                Whistle(sound);
                bool hasRolled = false;
                while (Time.Now - _signAt < Latest)
                {
                    hasRolled |= BeginsRoll() && Time.Now - _signAt > Soonest;
                    yield return null;
                }

                isFree &= hasRolled;
            }

            // Whoever has a handful of tickets has paid for the rest.
            tickets += isFree ? 0 : 1;
            bool isPaid = tickets >= MostTickets;
            round = isPaid ? rounds.Count : isFree ? round + 1 : round;
            Step.Say(isPaid ? "paid" : !isFree ? "ticket" : round < rounds.Count ? "free" : "won");
            yield return Wait.Seconds(BeforeNext);
        }

        _hasWon = true;
        Act();
    }

    private void Whistle(string sound)
    {
        _signAt = Time.Now;
        Signs++;
        _audio.PlaySFXAtPosition(sound, Transform.Position, Transform);
        Show(sign);
        _friends.Clear();
        World.FindAll(_friends);
        foreach (QuestPerson friend in _friends)
        {
            if (friend != this && Vector3.Distance(friend.Transform.Position, Transform.Position) < FriendsWithin)
            {
                friend.Show(leap);
            }
        }
    }

    private bool BeginsRoll()
    {
        bool isRolling = Player?.Dodge is { IsDodging: true }, begins = isRolling && !_wasRolling;
        _wasRolling = isRolling;
        return begins;
    }

    private bool IsPlayerWithin(float metres) => Player is { } player && Vector3.Distance(player.Transform.Position, Transform.Position) < metres;
}
