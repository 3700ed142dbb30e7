using Corvane.Game.Core;

namespace Corvane.Game.Phone;

/// <summary>Stands before the inbox.</summary>
public sealed class PhoneMessageRegistry : ManagerRegistry<PhoneMessageService>;
