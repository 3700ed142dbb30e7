using Corvane.Engine.Content;
using Corvane.Game.Talk.Staging;

namespace Corvane.Game.Talk.Trees;

/// <summary>Dresses somebody for a scene; without a costume he puts on his own things again, as he does after the scene.</summary>
public sealed class WearAction : ActionTask
{
    /// <summary>His id in the talk.</summary>
    public string who = "";
    public Costume? costume;

    internal override bool IsRepeatable => true;

    public override string Summary => $"{who} wears {costume?.Name ?? "his own"}";

    protected override void Execute()
    {
        // Told with portraits nobody is there to be dressed.
        var actors = new List<StageActor>();
        Host.World.FindAll(actors);
        actors.Find(actor => actor.Person == who)?.Wear(costume);
        EndAction();
    }
}

/// <summary>What somebody wears in a scene instead of his own things.</summary>
public sealed class Costume : Asset
{
    /// <summary>A part that content/people/wardrobe.txt cuts for the leaders, like "top-hoodie".</summary>
    public string top = "";

    /// <summary>Or of the player's haircuts, like "hair-half".</summary>
    public string hair = "";

    /// <summary>Or everything at once: the same person, as content/people/cast.txt dresses him there.</summary>
    public string person = "";
}
