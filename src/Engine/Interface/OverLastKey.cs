namespace Corvane.Engine.Interface;

/// <summary>Lies over the last of the keys beside it, however long its word is in the language of the moment.</summary>
public sealed class OverLastKey : Component
{
    private const float Room = 6f;

    private KeyHint? _keys;

    protected internal override void OnLateFrame()
    {
        _keys ??= Transform.Parent?.Object.GetBelow<KeyHint>();
        if (_keys is { LastWidth: > 0f and var width } && MathF.Abs(((Rectangle)Transform).Width - width - 2f * Room) > 0.5f)
        {
            ((Rectangle)Transform).Width = width + 2f * Room;
        }
    }
}
