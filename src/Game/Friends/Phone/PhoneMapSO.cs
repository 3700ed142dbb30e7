using Corvane.Engine.Content;
using Corvane.Game.Core;

namespace Corvane.Game.Friends.Phone;

/// <summary>Where the phone's map brings the player.</summary>
public sealed class PhoneMapSO : Asset
{
    public List<PhoneMapLocation> locations = [];
}

public sealed class PhoneMapLocation
{
    /// <summary>Where there is no door: the key of its name, and the place of the town's plan that one has come for.</summary>
    public string displayName = "", near = "";
    public string icon = "";
    [MustBeSet] public SceneSO? scene;

    /// <summary>Which of the scene's arrival points.</summary>
    public int spawnIndex;

    /// <summary>Shut until this quest is done; always open without one.</summary>
    public string requiredQuestId = "";
}
