namespace Corvane.Game.Combat;

/// <summary>Somebody who may hold a guard: a blow on it has met him all the same.</summary>
public interface IGuarding
{
    bool IsGuarding { get; }
}
