using Corvane.Engine;
using Corvane.Engine.Storage;
using Corvane.Game.Save;

namespace Corvane.Game.Things;

/// <summary>Everything that can be taken in a hand: its mesh, and how it is held.</summary>
public sealed class HandThings(Host host)
{
    private const string Since = "_if_";

    private readonly Lazy<HoldList> _list = new(() =>
    {
        string file = Path.Combine(host.Options.ContentFolder, HoldList.Folder, HoldList.File);
        return File.Exists(file) ? new Serializer().FromText<HoldList>(File.ReadAllText(file)) ?? new HoldList() : new HoldList();
    });

    /// <summary>All names, also the second ones.</summary>
    public IReadOnlySet<string> Names => new HashSet<string>([.. _list.Value.things.Keys, .. _list.Value.others.Keys]);

    public bool Has(string thing) => HoldsOf(thing).Count > 0;

    /// <summary>The ways to hold it; none for what there isn't.</summary>
    public IReadOnlyList<Hold> HoldsOf(string thing) => _list.Value.things.GetValueOrDefault(NameOf(thing)) ?? [];

    /// <summary>Its mesh below the built content.</summary>
    public string MeshOf(string thing) => $"{HoldList.Folder}/{NameOf(thing)}";

    /// <summary>What lies on it since something happened: the meshes of those called NAME_if_FLAG whose flag is set.</summary>
    public IEnumerable<string> AddedTo(string thing)
    {
        string stem = NameOf(thing) + Since;
        foreach (string added in _list.Value.things.Keys)
        {
            if (added.StartsWith(stem, StringComparison.Ordinal) && host.Services.Resolve<SaveSystemManager>()?.GetGameFlag(added[stem.Length..]) == true)
            {
                yield return MeshOf(added);
            }
        }
    }

    private string NameOf(string thing) => _list.Value.others.GetValueOrDefault(thing) ?? thing;
}
