namespace Corvane.Game.Save.Records;

/// <summary>Where the player's motorcycle stands. Which ones he owns are flags, since quests give them.</summary>
public sealed class SaveModule_Vehicles
{
    public bool isParked;
    public float parkedX, parkedY, parkedZ;
    public float parkedYaw;
}
