namespace Corvane.Engine.Content;

/// <summary>An event whose listeners content files can name: [{ "on": "Door", "call": "SceneDoor.Open", "with": 3 }].</summary>
public sealed class CallList
{
    /// <summary>Listeners of the running game; copies don't take them over.</summary>
    public event Action? Called;

    public List<AuthoredCall> Authored { get; } = [];

    public bool IsEmpty => Authored.Count == 0 && Called == null;

    /// <summary>Authored calls first, in the order of the file.</summary>
    public void Invoke(World world)
    {
        for (int i = 0; i < Authored.Count; i++)
        {
            Authored[i].Invoke(world);
        }

        Called?.Invoke();
    }
}
