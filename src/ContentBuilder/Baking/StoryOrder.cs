namespace Corvane.ContentBuilder.Baking;

/// <summary>In which order a new game meets people and music, and what of it has to be there when it begins: <c>content/order.txt</c>.</summary>
internal sealed class StoryOrder
{
    public const string File = "order.txt";

    /// <summary>What stands above it is there when the game begins.</summary>
    private const string Line = "---";

    private readonly Dictionary<string, int> _places = [];
    private readonly int _line;

    public StoryOrder(string content)
    {
        string path = Path.Combine(content, File);
        foreach (string name in System.IO.File.Exists(path) ? System.IO.File.ReadLines(path).Select(static line => line.Split('#')[0].Trim()) : [])
        {
            if (name == Line)
            {
                _line = _places.Count;
            }
            else if (name.Length > 0)
            {
                _places.TryAdd(name, _places.Count);
            }
        }
    }

    /// <summary>Everything it names.</summary>
    public IEnumerable<string> Names => _places.Keys;

    public bool IsFirst(string name) => PlaceOf(name) < _line;

    /// <summary>Whoever isn't named comes last.</summary>
    public int PlaceOf(string name) => _places.GetValueOrDefault(name, int.MaxValue);
}
