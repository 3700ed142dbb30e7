/*
 * Keeps an old quest's reward, which MigrateQuestList doesn't carry over.
 */
namespace Corvane.Game.Save.Records;

public sealed class SerializableQuestReward
{
    public List<string>? items = [];
    public int experience;
    public int gold;
}
