using Corvane.Engine.Content;

namespace Corvane.Game.Friends.Phone;

/// <summary>Whose numbers the player has, as soon as he knows them.</summary>
public sealed class PhoneContactsSO : Asset
{
    public List<NPCDataSO> socialContacts = [];
}
