using Corvane.Engine.Storage;

namespace Corvane.Game.Save.Records;

/// <summary>Lists as texts of the form {"Items": […]}, in which some saved values hold them.</summary>
public static class JsonArrays
{
    private static readonly Serializer s_serializer = new();

    public static string ToJson<T>(T[] array, bool prettyPrint = false) => s_serializer.ToText(new Wrapper<T> { Items = array }, prettyPrint);

    /// <summary>Raises an exception for broken text.</summary>
    public static T[]? FromJson<T>(string json) => s_serializer.FromText<Wrapper<T>>(json)?.Items;

    private sealed class Wrapper<T>
    {
        public T[]? Items;
    }
}
