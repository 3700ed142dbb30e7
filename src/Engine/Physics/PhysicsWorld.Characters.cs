using System.Numerics;

namespace Corvane.Engine.Physics;

public sealed partial class PhysicsWorld
{
    /// <summary>Contacts of all moves under way; a listener may well move somebody else.</summary>
    internal List<CharacterContact> Contacts { get; } = [];

    internal Surroundings Surroundings { get; } = new();

    /// <summary>Finds what can stop a character in a room.</summary>
    internal void Gather(CharacterBody character, Box room, Vector3 origin)
    {
        Settle();
        Surroundings.Clear();
        var way = new Way(room);
        var search = new Gathering { Character = character, Root = character.Object.Root, Origin = origin, Mask = WalkerMask, Into = Surroundings };
        _tree.Visit(ref way, ref search);
    }

    private struct Gathering : IColliderVisitor, ISolidVisitor
    {
        /// <summary>Who moves; null for a falling body, which no people stop.</summary>
        public CharacterBody? Character;
        public SceneObject Root;
        public Vector3 Origin;
        public int Mask;
        public Surroundings Into;
        private Collider _current;

        public void Visit(Collider collider, ref Way way)
        {
            if (!Counts(collider, Mask, false) || !way.Meets(collider.PlacedBounds) || collider.Object.Root == Root || (Character?.Ignores(collider) ?? collider is CharacterBody))
            {
                return;
            }

            _current = collider;
            if (collider.PlacedMesh is { } mesh)
            {
                mesh.Visit(ref way, ref this);
            }
            else
            {
                Visit(collider.Solid, 0, ref way);
            }
        }

        public readonly void Visit(in Solid solid, int index, ref Way way) => Into.Add(solid.SeenFrom(Origin), _current);
    }
}
