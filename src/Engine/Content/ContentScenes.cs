/*
 * Reads scene files and turns them into functions that build the scene. Read parses the file and
 * loads what its objects refer to straight away; the function it returns only sets the scene's
 * flag and hands the parsed objects to an ObjectBuilder. The name must be in the index, which Has
 * tells.
 */
using System.Collections;

namespace Corvane.Engine.Content;

/// <summary>Scenes from the folder "scenes": { "ownServices": false, "objects": [ … ] }.</summary>
internal sealed class ContentScenes(AssetStore assets) : ISceneSource
{
    public bool Has(string name) => assets.Index.Scenes.ContainsKey(name);

    public Func<Scene, IEnumerator> Read(string name)
    {
        IReadOnlyList<ContentValue> objects = ReadObjects(name, out bool hasOwnServices);
        // Shared by all objects, so a template that many of them use is walked once.
        var prepared = new HashSet<Template>();
        foreach (ContentValue thing in objects)
        {
            ObjectBuilder.Prepare(assets, thing, prepared);
        }

        return scene =>
        {
            scene.HasOwnServices = hasOwnServices;
            // BuildScene is an iterator: no object is made until the caller takes its first step.
            return new ObjectBuilder(scene.World, assets, scene).BuildScene(objects);
        };
    }

    public IReadOnlyList<ContentValue> ReadObjects(string name, out bool hasOwnServices)
    {
        ContentValue record = ContentParser.ReadFile(assets.Folder, assets.Index.Scenes[name]);
        for (int i = 0; i < record.Names.Count; i++)
        {
            // Unknown names throw, so that a misspelt one is not silently ignored.
            if (record.Names[i] is not ("objects" or "ownServices"))
            {
                throw new ContentException(record.File, record.Items[i].Line, $"a scene has no '{record.Names[i]}', only \"objects\" and \"ownServices\"");
            }
        }

        // A missing name or null counts as false.
        hasOwnServices = record["ownServices"] is { IsTrue: true };
        return record["objects"]?.Items ?? throw new ContentException(record.File, record.Line, "a scene needs a list \"objects\"");
    }
}
