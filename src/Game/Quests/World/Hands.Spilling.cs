using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Player;
using Corvane.Game.Talk;

namespace Corvane.Game.Quests.World;

/// <content>Full bowls and glasses: whoever walks arrives with all of it, whoever runs with little.</content>
public sealed partial class Hands
{
    /// <summary>So much is as good as all.</summary>
    internal const float Full = 0.85f;

    /// <summary>Above that pace it goes over the rim, so much for each metre a second more; a roll leaves this share of it.</summary>
    private const float CalmSpeed = 1.9f, SpillsForSpeed = 0.05f, LeftAfterRoll = 0.5f;

    /// <summary>Less than that is no drop, and so little is nothing.</summary>
    private const float LeastDrop = 0.05f, EmptyBelow = 0.02f;

    private const double SecondsBetweenSplashes = 0.45;

    /// <summary>After so much more there is something new to say about it.</summary>
    private const float BetweenRemarks = 0.22f;

    /// <summary>What isn't wet has an effect of its own, named after the thing.</summary>
    private const string Crumbles = "Spill";

    private float _shownLeft;
    private double _splashAt;
    private int _remarks;
    private bool _wasRolling, _hasRemarked, _isInsisting;

    /// <summary>How full it still is, from 0 to 1.</summary>
    public float Left { get; private set; } = 1f;

    /// <summary>Whether he carries something that spills.</summary>
    public bool IsCarryingFull => Source is { spills: true };

    /// <summary>Where he has taken it.</summary>
    private AdditionalQuestSpawn? Source
    {
        get
        {
            foreach (AdditionalQuestSpawn spawn in _thing.Length == 0 ? [] : _quests.GetQuest(_questId)?.additionalSpawns ?? [])
            {
                if (spawn.gives == _thing)
                {
                    return spawn;
                }
            }

            return null;
        }
    }

    private void Fill(float left)
    {
        if (_isInsisting)
        {
            _host.World.Find<LessonsUI>()?.Insist("");
        }

        (Left, _shownLeft, _hasRemarked, _isInsisting, _remarks) = (left, left, left < Full, false, 1);
        _saves.LeftInHands = left;
    }

    private void Spill()
    {
        if (_thing.Length == 0 || _host.Time.FrameTime <= 0f || _shown.Length == 0 || _game.IsLoading || _players.PlayerManager is not { } player || Source is not { spills: true } source)
        {
            return;
        }

        bool isRolling = player.Dodge is { IsDodging: true };
        Left *= isRolling && !_wasRolling ? LeftAfterRoll : 1f;
        _wasRolling = isRolling;
        Left -= MathF.Max(0f, player.Speed - CalmSpeed) * SpillsForSpeed * _host.Time.FrameTime;
        if (Left < _shownLeft - LeastDrop && _host.Time.Now >= _splashAt)
        {
            Splash(player, source);
        }

        if (Left < EmptyBelow)
        {
            // It stands again where he has got it. That he hears at once, whoever is talking about his soup.
            _host.World.Find<CallsUI>()?.FallSilent();
            Say(source, "empty");
            Hold("", "");
        }
    }

    private void Splash(PlayerManager player, AdditionalQuestSpawn source)
    {
        (_shownLeft, _splashAt) = (Left, _host.Time.Now + SecondsBetweenSplashes);
        _saves.LeftInHands = Left;
        Vector3 place = player.Transform.Position + player.Transform.Forward * 0.4f + Vector3.UnitY * 1.1f;
        bool isDry = _host.Effects.Has(Crumbles + _thing);
        _host.Effects.Play(isDry ? Crumbles + _thing : "Slosh", place, Maths.Normalize(player.Transform.Forward));
        _audio.PlaySFXAtPosition(isDry ? "Drop" : "Splash", place);
        if (!_hasRemarked)
        {
            _hasRemarked = _isInsisting = true;
            _host.World.Find<LessonsUI>()?.Insist("slow");
            Say(source, "spill");
        }
        else if (Left < Full - BetweenRemarks * _remarks)
        {
            Say(source, $"spill{++_remarks}");
        }
    }

    private void Say(AdditionalQuestSpawn source, string moment) => new QuestStep(_host, _questId, source).Say(moment);
}
