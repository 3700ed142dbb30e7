using Corvane.Engine;
using Corvane.Game.Core;

namespace Corvane.Game.Economy.Advertising;

/// <summary>
/// Shows advertisements where there is a network that sends them, one at a time, and the game stands still meanwhile. Without a
/// network, and for whoever has paid to see none, what one would earn by watching is simply given.
/// </summary>
public sealed class AdsManager
{
    private const string RemovedKey = "AdsDisabled", OnScreen = "Advertisement";

    /// <summary>An advertisement that comes later than this waits for the next occasion.</summary>
    private const double LongestWait = 4.0;

    private readonly Host _host;
    private bool _isLoading, _wasSilent;
    private double _askedAt;

    /// <summary>Answers for the advertisement that is on the screen.</summary>
    private Action<bool>? _closed;

    public AdsManager(Host host, GameManager game)
    {
        _host = host;
        game.OnInterruptibleJourney += LoadAndShowAd;
    }

    /// <summary>Raised when the player has paid for seeing none.</summary>
    public event Action<bool>? OnAdsDisabled;

    /// <summary>Nothing on a computer: no network sends advertisements there.</summary>
    public IAdNetwork? Network { get; set; }

    /// <summary>Whether the player has paid for seeing none.</summary>
    public bool AreRemoved => _host.Preferences.GetInt(RemovedKey) == 1;

    public bool AdsDisabled => Network == null || AreRemoved;

    public bool IsRewardedReady => Network is not { } network || AreRemoved || (_closed == null && network.IsLoaded(AdKind.Rewarded));

    /// <summary>Shows one between two places, if it comes soon enough.</summary>
    public void LoadAndShowAd()
    {
        if (Network is not { } network || AreRemoved || _closed != null)
        {
            return;
        }

        _askedAt = _host.Time.RealNow;
        if (network.IsLoaded(AdKind.Interstitial))
        {
            Show(network, AdKind.Interstitial, static _ => { });
        }
        else if (!_isLoading)
        {
            _isLoading = true;
            network.Load(AdKind.Interstitial, isThere =>
            {
                _isLoading = false;
                if (isThere && !AreRemoved && _closed == null && _host.Time.RealNow - _askedAt <= LongestWait)
                {
                    Show(network, AdKind.Interstitial, static _ => { });
                }
            });
        }
    }

    /// <param name="onFinished">Hears whether the reward is earned; at once where nobody has to watch anything for it.</param>
    public void ShowRewardedAd(Action<bool> onFinished)
    {
        if (Network is not { } network || AreRemoved)
        {
            onFinished(true);
        }
        else if (_closed != null || !network.IsLoaded(AdKind.Rewarded))
        {
            _host.Log.Warning("[AdsManager] There is no advertisement to watch now.");
            Prepare(network, AdKind.Rewarded);
            onFinished(false);
        }
        else
        {
            Show(network, AdKind.Rewarded, onFinished);
        }
    }

    /// <summary>For good, and at once.</summary>
    public void ApplyRemoveAdsEntitlement(bool owned)
    {
        if (owned && !AreRemoved)
        {
            _host.Preferences.SetInt(RemovedKey, 1);
            _host.Preferences.Flush();
            OnAdsDisabled?.Invoke(true);
            Close(false);
        }
    }

    private void Show(IAdNetwork network, AdKind kind, Action<bool> onFinished)
    {
        _closed = onFinished;
        _wasSilent = _host.Sound.Mixer.IsPaused;
        _host.Time.TakeHold(OnScreen);
        _host.Sound.Mixer.IsPaused = true;
        network.Show(kind, isEarned =>
        {
            if (_closed == onFinished)
            {
                Close(isEarned);
                Prepare(network, kind);
            }
        });
    }

    private void Close(bool isEarned)
    {
        if (_closed is { } closed)
        {
            _closed = null;
            _host.Time.ReleaseHold(OnScreen);
            _host.Sound.Mixer.IsPaused = _wasSilent;
            closed(isEarned);
        }
    }

    private void Prepare(IAdNetwork network, AdKind kind)
    {
        if (!AreRemoved && !network.IsLoaded(kind))
        {
            network.Load(kind, static _ => { });
        }
    }
}
