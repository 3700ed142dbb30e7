using Corvane.Engine.Content;
using Corvane.Game.Core;

namespace Corvane.Game.Phone;

/// <summary>Where the phone's map brings the player.</summary>
public sealed class PhoneMapSO : Asset
{
    public List<PhoneMapLocation> locations = [];
}

public sealed class PhoneMapLocation
{
    /// <summary>The key of its name; the scene's own where there is none.</summary>
    public string displayName = "";
    public string icon = "";
    [MustBeSet] public SceneSO? scene;

    /// <summary>Which of the scene's arrival points.</summary>
    public int spawnIndex;

    /// <summary>Shut until this quest is done; always open without one.</summary>
    public string requiredQuestId = "";
}
