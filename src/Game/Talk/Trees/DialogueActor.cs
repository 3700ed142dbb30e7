using Corvane.Engine;

namespace Corvane.Game.Talk.Trees;

/// <summary>Somebody who takes part in a talk.</summary>
/// <param name="Id">What the talk's file calls him.</param>
/// <param name="Name">What stands above his lines.</param>
/// <param name="Portrait">Whose picture is shown beside them; nothing for those who are only heard.</param>
/// <param name="Transform">Where he stands, if he does.</param>
public sealed record DialogueActor(string Id, string Name, string Portrait = "", Transform? Transform = null);
