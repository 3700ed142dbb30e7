namespace Corvane.Game.Talk.Trees;

/// <summary>Asks the screen to show a line; whoever shows it calls back when the player has read it.</summary>
/// <param name="Line">The line of the talk's file that it comes from, with all that is seen meanwhile.</param>
public sealed record SubtitlesRequest(DialogueTree Tree, DialogueActor Actor, Statement Statement, Action Continue, Files.TalkRow? Line = null);
