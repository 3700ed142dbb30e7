using System.Collections;

namespace Corvane.Engine;

/// <summary>Where scenes come from.</summary>
public interface ISceneSource
{
    bool Has(string name);

    /// <summary>Reads and decodes on another thread. The result builds the objects into the scene, a slice at each step.</summary>
    Func<Scene, IEnumerator> Read(string name);
}
