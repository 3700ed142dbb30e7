using Corvane.Engine.Content;
using Corvane.Game.Friends;

namespace Corvane.Game.Phone;

/// <summary>Whose numbers the player has, as soon as he knows them.</summary>
public sealed class PhoneContactsSO : Asset
{
    public List<NPCDataSO> socialContacts = [];
}
