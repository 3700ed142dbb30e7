namespace Corvane.Game.Core;

/// <summary>What testers have switched in this game; another one in the same process has its own.</summary>
public sealed class TestSwitches
{
    /// <summary>In force since the game began, unless it comes without any.</summary>
    public GameDebugConfig? Config { get; set; }

    /// <summary>Every hit on an enemy takes all its health.</summary>
    public bool OneHitKill { get; set; }

    public bool IsOneHitKillOn => OneHitKill || Config is { debugTesting: true, oneHitKill: true };

    public bool IsHealthUnlimited => Config is { unlimitedHealth: true };

    public bool AreEncountersOff => Config is { disableEncounter: true };

    public bool AreTutorialsOff => Config is { disableTutorial: true };

    public bool IsBrawlLimitOff => Config is { disableBrawlDailyLimit: true };

    public bool HasSandboxStore => Config is { sandboxStore: true };

    public bool AreDoorsOpen => Config is { debugTesting: true };
}
