namespace Corvane.Engine.Animation;

/// <summary>What a player can play: a clip, or a mixer of clips.</summary>
public interface IMotion
{
    string Name { get; }

    bool IsLooping { get; }
}
